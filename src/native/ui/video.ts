import { shell, type WebView } from '@shell'
import type { VideoExtras } from './extras'
import { pageAddress, stamp } from './layers'

/** Plays a camera's stream over the whole screen. Answers once the player is seen. */
export function showVideoMonitor(videoUrl: string, Hls = true): Promise<WebView> {
  const player = shell.views.create({
    id: `video_webview_${stamp()}`,
    address: pageAddress('videoMonitor'),
    style: { background: '#000' },
    extras: { videoUrl, Hls } satisfies VideoExtras,
    layer: true,
  })
  return new Promise((resolve) => {
    player.on('loaded', () => {
      player.show('pop-in')
      resolve(player)
    })
  })
}
