import { shell } from '@shell'
import type { WaitingExtras } from '@/native/ui/extras'
import { element } from './shared/elements'
import { onBackKey, whenShown } from './shared/question'

const view = shell.views.current()
const { clickClose, backEvent } = view.extras as WaitingExtras
const closeButton = element('.close')
/** What is made under the layer would be missing from whatever its user does next. */
let isHeld = false
const offerClosing = () => {
  closeButton.hidden = isHeld
}

shell.expose('setText', (text: string) => {
  element('.text').textContent = text
})
shell.expose('clickCloseHandle', offerClosing)
shell.expose('hold', (held: boolean) => {
  isHeld = held
  closeButton.hidden ||= held
})
closeButton.addEventListener('click', () => view.close())

// The first touch only offers the button, so that a glove brushing the screen doesn't uncover a form being sent.
if (clickClose) element('.mask').addEventListener('click', offerClosing)
onBackKey(() => {
  if (backEvent !== null) view.opener?.call('EventUtil.trigger', backEvent)
  else if (!closeButton.hidden) view.close()
  else if (clickClose) offerClosing()
})
// When the opener closes, nobody else would take the layer away.
const forgetOpener = view.opener?.on('close', () => view.close())
view.on('close', () => forgetOpener?.())
whenShown(() => element('.waiting').focus({ preventScroll: true }))
