import { shell } from '@shell'

/** Plays two segments behind the present, and not three as by default, so that the user soon sees the camera turn. */
const settings = { liveSyncDurationCount: 2 }

/**
 * Plays a live stream, or a video file if `isLive` is false. Calls `fail` when the video can't be loaded or breaks off.
 * Returns a function that ends the playback. iOS plays live streams by itself; elsewhere `hls.js` does, if the browser
 * supports it.
 */
export function connectVideoStream(
  video: HTMLVideoElement,
  address: string,
  fail: () => void,
  isLive = true,
): () => void {
  let ended = false
  let disconnect = () => {
    video.removeEventListener('error', fail)
    video.removeAttribute('src')
    video.load()
  }

  async function connect() {
    const Hls = !isLive || shell.device.os.name === 'iOS' ? null : (await import('hls.js')).default
    if (ended) return
    if (!Hls?.isSupported()) {
      video.addEventListener('error', fail)
      video.src = address
      return startPlayingVideo(video)
    }
    const player = new Hls(settings)
    disconnect = () => player.destroy()
    player.on(Hls.Events.ERROR, (_event, { fatal }) => {
      if (fatal) fail()
    })
    player.loadSource(address)
    player.attachMedia(video)
    startPlayingVideo(video)
  }

  connect().catch(fail)
  return () => {
    if (ended) return
    ended = true
    disconnect()
  }
}

export function startPlayingVideo(video: HTMLVideoElement) {
  video
    .play()
    .catch((error: unknown) => {
      // Tries again only if the browser refuses to play, not if another video has replaced this one.
      if ((error as Error).name !== 'NotAllowedError') return
      // Some browsers don't start a video with sound, but start it without.
      video.muted = true
      return video.play()
    })
    .catch(() => undefined)
}
