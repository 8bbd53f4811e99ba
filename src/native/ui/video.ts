import { shell, type WebView } from '@shell'
import { BLACK, WHITE } from '@/style/colors'
import type { VideoExtras } from './extras'
import { pageAddress, stamp } from './layers'

const CLOSE = 44

/** Plays a camera's stream over the whole screen. Answers once the player is seen. */
export function showVideoMonitor(videoUrl: string, Hls = true): Promise<WebView> {
  const player = shell.views.create({
    id: `video_webview_${stamp()}`,
    address: pageAddress('videoMonitor'),
    style: { background: BLACK },
    extras: { videoUrl, Hls } satisfies VideoExtras,
    layer: true,
  })
  // The system's own player lies over all that the page could offer.
  if (shell.device.os.name === 'iOS') {
    player.addNativeView({
      id: `video_backbutton_${Date.now()}`,
      box: { left: 0, top: 0, width: CLOSE, height: CLOSE },
      closes: true,
      drawings: [{ kind: 'text', text: '关闭', color: WHITE }],
    })
  }
  return new Promise((resolve) => {
    player.on('loaded', () => {
      player.show('pop-in')
      resolve(player)
    })
  })
}
