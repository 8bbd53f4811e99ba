import { computed, onScopeDispose, type Ref, ref, watch } from 'vue'
import { useOnline } from '@/app/online'
import { connectStream, startPlaying } from './stream'

/** A picture that has stood still for so long is no longer live, in ms. */
const STANDSTILL = 3000
/** How long a connection may take before the next is tried. */
const PATIENCE = 10_000
const LOOK = 500

const SILENT = '摄像头没有响应，正在重试'
const BROKEN = '画面中断，正在重新连接'

/**
 * Keeps a live stream running: it is connected anew after a broken network, and whoever watches is told when what they
 * see is not the present. Only the picture itself is trusted; players report a silent stream late or never.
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
    if (video.value) disconnect = connectStream(video.value, address(), fail)
  }

  function fail() {
    disconnect()
    trouble.value ||= SILENT
  }

  function look() {
    // A browser that its user has left stops the picture: connected anew, it would go on using up his data in his pocket.
    if (!video.value || document.hidden) return
    const { currentTime, paused, readyState } = video.value
    if (paused && readyState > 2) startPlaying(video.value)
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
    /** What stands in place of a live picture; empty while there is one. */
    notice: computed(() => failure.value || (isLive.value ? '' : '正在连接摄像头')),
  }
}
