import { shell, type WebView } from '@shell'
import { BLACK, WHITE } from '@/style/colors'
import type { VideoExtras } from './extras'
import { dialogPageAddress, createUniqueId } from './layers'

const CLOSE = 44

/** Plays the stream of a camera on the whole screen. Settles when the player is visible. */
export function showVideoMonitor(videoUrl: string, Hls = true): Promise<WebView> {
  const player = shell.views.create({
    id: `video_webview_${createUniqueId()}`,
    address: dialogPageAddress('videoMonitor'),
    style: { background: BLACK },
    extras: { videoUrl, Hls } satisfies VideoExtras,
    layer: true,
  })
  // Adds a native button: the video player of iOS would cover any button of the page.
  if (shell.device.os.name === 'iOS') {
    player.addNativeView({
      id: `video_backbutton_${Date.now()}`,
      box: { left: 0, top: 0, width: CLOSE, height: CLOSE },
      closesWebView: true,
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
