import { shell } from '@shell'

/** Behind the moment by two pieces: whoever turns a camera wants to see it soon. */
const settings = { liveSyncDurationCount: 2 }

/**
 * Plays a live stream, or a film. `fail` hears when no more will come. Answers a function that ends it.
 * Apple's browser plays streams by itself, the others through a script. It also fetches nothing before it is to play.
 */
export function connectStream(video: HTMLVideoElement, address: string, fail: () => void, isLive = true): () => void {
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
      return startPlaying(video)
    }
    const player = new Hls(settings)
    disconnect = () => player.destroy()
    player.on(Hls.Events.ERROR, (_event, { fatal }) => {
      if (fatal) fail()
    })
    player.loadSource(address)
    player.attachMedia(video)
    startPlaying(video)
  }

  connect().catch(fail)
  return () => {
    if (ended) return
    ended = true
    disconnect()
  }
}

export function startPlaying(video: HTMLVideoElement) {
  video
    .play()
    .catch((error: unknown) => {
      // Another film may have taken this one's place.
      if ((error as Error).name !== 'NotAllowedError') return
      // A browser that lets no page begin with sound lets it begin without.
      video.muted = true
      return video.play()
    })
    .catch(() => undefined)
}
