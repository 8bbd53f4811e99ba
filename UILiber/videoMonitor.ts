import { shell } from '@shell'
import { connectVideoStream } from '@/components/LiveVideo/stream'
import type { VideoExtras } from '@/native/ui/extras'
import { requireElement } from './shared/elements'
import { onBackKey } from './shared/question'

const PLAYABLE_WITHIN = 5000

const view = shell.views.current()
const { videoUrl, Hls } = view.extras as VideoExtras
const video = requireElement<HTMLVideoElement>('video')
const status = requireElement('p')
// Ignores errors of the stream: `check` tells the user when no picture appears in time.
const disconnect = connectVideoStream(video, videoUrl, () => undefined, Hls)
const hasOwnPlayer = shell.device.os.name === 'iOS'
document.body.classList.toggle('own-player', hasOwnPlayer)
// Live streams get no controls to pause and rewind them, except on iOS, whose player has its own.
video.controls = hasOwnPlayer || !Hls

function end() {
  clearTimeout(check)
  disconnect()
}

function fail() {
  end()
  status.textContent = '加载失败'
  shell.toast('加载失败')
}

function leave() {
  end()
  view.close('pop-out')
}

// On iOS the system's player tells the user itself when it can't play the video.
const check = hasOwnPlayer ? undefined : setTimeout(fail, PLAYABLE_WITHIN)
video.addEventListener(
  'canplay',
  () => {
    clearTimeout(check)
    status.hidden = true
  },
  { once: true },
)

const turnButton = requireElement('.turn')
turnButton.addEventListener('click', () => {
  turnButton.ariaPressed = String(document.body.classList.toggle('turned'))
})
requireElement('.close').addEventListener('click', leave)
onBackKey(leave)
