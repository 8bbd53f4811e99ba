import { shell } from '@shell'
import type { VideoExtras } from '@/native/ui/extras'
import { element } from './shared/elements'
import { onBackKey } from './shared/question'

const PLAYABLE_WITHIN = 5000

const view = shell.views.current()
const { videoUrl } = view.extras as VideoExtras
const video = element<HTMLVideoElement>('video')
const status = element('p')
let ended = false
let stop = () => {
  video.removeAttribute('src')
  video.load()
}

function play() {
  // A browser that lets no page begin with sound lets it begin without.
  video.play().catch(() => {
    video.muted = true
    return video.play()
  }).catch(() => undefined)
}

/** Other browsers than Apple's play a stream through a script; some of them only believe that they could do without. */
async function start() {
  const Hls = shell.device.os.name === 'iOS' ? null : (await import('hls.js')).default
  if (ended) return
  if (!Hls?.isSupported()) {
    video.src = videoUrl
    return play()
  }
  const player = new Hls()
  stop = () => player.destroy()
  player.on(Hls.Events.MANIFEST_PARSED, play)
  player.loadSource(videoUrl)
  player.attachMedia(video)
}

function end() {
  ended = true
  clearTimeout(check)
  stop()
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

const check = setTimeout(fail, PLAYABLE_WITHIN)
video.addEventListener('canplay', () => {
  clearTimeout(check)
  status.hidden = true
}, { once: true })

const turnButton = element('.turn')
turnButton.addEventListener('click', () => {
  turnButton.ariaPressed = String(document.body.classList.toggle('turned'))
})
element('.close').addEventListener('click', leave)
onBackKey(leave)
void start()
