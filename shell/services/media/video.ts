/**
 * Reads a video's duration through a detached player; metadata, an error or the time limit in ms
 * settles the promise, whichever comes first, and then the object URL is released.
 */
const READ_WITHIN = 10_000

export function videoDuration(video: Blob): Promise<number | null> {
  const player = document.createElement('video')
  const address = URL.createObjectURL(video)
  return new Promise<number | null>((resolve) => {
    player.addEventListener('loadedmetadata', () => resolve(Number.isFinite(player.duration) ? player.duration : null))
    player.addEventListener('error', () => resolve(null))
    setTimeout(() => resolve(null), READ_WITHIN)
    player.preload = 'metadata'
    player.src = address
  }).finally(() => URL.revokeObjectURL(address))
}
