import { shell } from '@shell'
import { connectStream } from '@/components/LiveVideo/stream'
import type { VideoExtras } from '@/native/ui/extras'
import { element } from './shared/elements'
import { onBackKey } from './shared/question'

const PLAYABLE_WITHIN = 5000

const view = shell.views.current()
const { videoUrl, Hls } = view.extras as VideoExtras
const video = element<HTMLVideoElement>('video')
const status = element('p')
// A stream that breaks shows nothing in time, and the check says so.
const disconnect = connectStream(video, videoUrl, () => undefined, Hls)
const hasOwnPlayer = shell.device.os.name === 'iOS'
document.body.classList.toggle('own-player', hasOwnPlayer)
// A film can be stopped and wound back.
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

// The system's player says itself what it can't play.
const check = hasOwnPlayer ? undefined : setTimeout(fail, PLAYABLE_WITHIN)
video.addEventListener(
  'canplay',
  () => {
    clearTimeout(check)
    status.hidden = true
  },
  { once: true },
)

const turnButton = element('.turn')
turnButton.addEventListener('click', () => {
  turnButton.ariaPressed = String(document.body.classList.toggle('turned'))
})
element('.close').addEventListener('click', leave)
onBackKey(leave)
