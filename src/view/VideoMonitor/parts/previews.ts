import { onScopeDispose, reactive } from 'vue'
import { connectVideoStream } from '@/components/LiveVideo/stream'
import type { StreamCameraRecord } from '@/services/cameras'
import { pause } from '@/utils/pause'

/** In ms. A stream that shows nothing within this time has no preview. */
const PLAYABLE_WITHIN = 5000
/** In ms. Waits this long before copying the first frame, which takes a moment to be drawn. */
const SETTLED = 100
const SHORTER_SIDE = 200

/** Returns the size of a preview in whole pixels, with the proportions of the video. */
export function cameraPreviewSize({ videoWidth, videoHeight }: Pick<HTMLVideoElement, 'videoWidth' | 'videoHeight'>) {
  const scale = SHORTER_SIDE / Math.min(videoWidth, videoHeight)
  return { width: Math.trunc(videoWidth * scale), height: Math.trunc(videoHeight * scale) }
}

function draw(video: HTMLVideoElement): string {
  const canvas = Object.assign(document.createElement('canvas'), cameraPreviewSize(video))
  canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/png')
}

/** Returns one frame of a stream as a data URL, or an empty text if none arrives in time. */
async function grabFrame(address: string): Promise<string> {
  const video = Object.assign(document.createElement('video'), {
    muted: true,
    playsInline: true,
    preload: 'auto',
    crossOrigin: 'anonymous',
  })
  let disconnect = () => {}
  const playable = new Promise<boolean>((resolve) => {
    video.addEventListener('canplay', () => resolve(true), { once: true })
    disconnect = connectVideoStream(video, address, () => resolve(false))
    setTimeout(() => resolve(false), PLAYABLE_WITHIN)
  })
  try {
    if (!(await playable)) return ''
    await pause(SETTLED)
    return draw(video)
  } finally {
    disconnect()
  }
}

/** Previews by `VideoMonitorID`. They are made one after another, so that they don't share a weak network. */
export function useCameraPreviews(grab = grabFrame) {
  const previews = reactive(new Map<string, string>())
  const waiting: StreamCameraRecord[] = []
  let running = false

  async function run() {
    running = true
    for (let camera = waiting.shift(); camera; camera = waiting.shift()) {
      previews.set(camera.VideoMonitorID, await grab(camera.ConnectAddress).catch(() => ''))
    }
    running = false
  }

  onScopeDispose(() => {
    waiting.length = 0
  })
  return {
    previews,
    add(cameras: readonly StreamCameraRecord[]) {
      waiting.push(...cameras)
      if (!running) void run()
    },
  }
}
