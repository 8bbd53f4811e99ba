import { onBeforeUnmount, onMounted, ref, type ShallowRef } from 'vue'
import { logHandledError } from '@/utils'
import { pause } from '@/utils/pause'
import { readQrCodeInFrame } from './codeReader'

const BETWEEN_FRAMES = 120
/** In ms. Ignores a code for this long after handling it: the camera may still see it. */
const SAME_CODE_AGAIN = 3000

const reasons: Record<string, string> = {
  NotAllowedError: '没有相机权限，请在浏览器的网站设置和手机的系统设置中允许使用相机',
  NotFoundError: '没有找到可用的相机',
  NotReadableError: '相机正被其他应用使用',
}

/**
 * Shows the camera's picture in the given element, and passes QR codes in it to `take`. Waits for `take` before reading
 * on.
 */
export function useQrCodeCamera(
  video: Readonly<ShallowRef<HTMLVideoElement | null>>,
  take: (text: string) => Promise<unknown>,
) {
  const state = ref<'loading' | 'watching' | 'failed'>('loading')
  const failure = ref('')
  let stream: MediaStream | null = null
  let closed = false

  async function watch(element: HTMLVideoElement) {
    let last = { text: '', time: 0 }
    while (!closed) {
      // Another application, such as a video call, may take the camera. The picture would freeze without an error.
      if (!stream?.active) throw Object.assign(new Error('The camera has stopped'), { name: 'NotReadableError' })
      const text = await readQrCodeInFrame(element)
      if (text && (text !== last.text || performance.now() - last.time > SAME_CODE_AGAIN)) {
        await take(text)
        last = { text, time: performance.now() }
      }
      await pause(BETWEEN_FRAMES)
    }
  }

  function stop() {
    for (const track of stream?.getTracks() ?? []) track.stop()
    stream = null
  }

  async function start() {
    state.value = 'loading'
    try {
      stream = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      })
      if (closed) return stop()
      const element = video.value!
      element.srcObject = stream
      await element.play()
      state.value = 'watching'
      await watch(element)
    } catch (error) {
      stop()
      if (closed) return
      state.value = 'failed'
      failure.value = reasons[(error as Error).name] ?? '相机无法打开'
      logHandledError(error, 'QRcodeScan')
    }
  }

  onMounted(() => void start())
  onBeforeUnmount(() => {
    closed = true
    stop()
  })
  return { state, failure, start }
}
