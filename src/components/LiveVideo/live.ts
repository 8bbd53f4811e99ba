import { computed, onScopeDispose, type Ref, ref, watch } from 'vue'
import { useOnline } from '@/app/online'
import { connectVideoStream, startPlayingVideo } from './stream'

/** In ms. A picture that hasn't moved for this long no longer counts as live. */
const STANDSTILL = 3000
/** In ms. If no picture has come after this time, the camera is connected again. */
const PATIENCE = 10_000
const LOOK = 500

const SILENT = '摄像头没有响应，正在重试'
const BROKEN = '画面中断，正在重新连接'

/**
 * Keeps a live stream running: reconnects after a network failure, and returns a notice for the user while the picture
 * isn't live. The picture counts as live only while it moves, since players report a dead stream late or never.
 */
export function useLiveVideo(video: Readonly<Ref<HTMLVideoElement | null>>, address: () => string) {
  const online = useOnline()
  const isLive = ref(false)
  const trouble = ref('')
  let disconnect = () => {}
  let connected = 0
  let moved = 0
  let place = 0

  function connect() {
    disconnect()
    connected = performance.now()
    if (video.value) disconnect = connectVideoStream(video.value, address(), fail)
  }

  function fail() {
    disconnect()
    trouble.value ||= SILENT
  }

  function look() {
    // Doesn't check the picture while the page is hidden: browsers stop the video then, and reconnecting would use up
    // mobile data.
    if (!video.value || document.hidden) return
    const { currentTime, paused, readyState } = video.value
    if (paused && readyState > 2) startPlayingVideo(video.value)
    if (currentTime !== place && readyState > 1) {
      place = currentTime
      moved = performance.now()
      isLive.value = true
      trouble.value = BROKEN
      return
    }
    if (performance.now() - moved > STANDSTILL) isLive.value = false
    if (!isLive.value && online.value && performance.now() - connected > PATIENCE) {
      trouble.value ||= SILENT
      connect()
    }
  }

  watch(
    [video, address],
    () => {
      isLive.value = false
      trouble.value = ''
      place = moved = 0
      connect()
    },
    { immediate: true, flush: 'post' },
  )
  watch(online, (now) => {
    if (now && !isLive.value) connect()
  })
  const timer = setInterval(look, LOOK)
  onScopeDispose(() => {
    clearInterval(timer)
    disconnect()
  })

  const failure = computed(() => {
    if (isLive.value) return ''
    return online.value ? trouble.value : '没有网络，恢复后会自动继续播放'
  })
  return {
    failure,
    /** The text to show over the picture; empty while the picture is live. */
    notice: computed(() => failure.value || (isLive.value ? '' : '正在连接摄像头')),
  }
}
