import { shell } from '@shell'
import type { WaitingExtras } from '@/native/ui/extras'
import { requireElement } from './shared/elements'
import { onBackKey, whenViewShown } from './shared/question'

const view = shell.views.current()
const { clickClose, backEvent } = view.extras as WaitingExtras
const closeButton = requireElement('.close')
/** While true, the user can't close the layer: the page is still making something that his next step needs. */
let isHeld = false
const offerClosing = () => {
  closeButton.hidden = isHeld
}

shell.expose('setText', (text: string) => {
  requireElement('.text').textContent = text
})
shell.expose('clickCloseHandle', offerClosing)
shell.expose('hold', (held: boolean) => {
  isHeld = held
  closeButton.hidden ||= held
})
closeButton.addEventListener('click', () => view.close())

// The first touch only shows the close button: a glove that brushes the screen must not uncover a form that is being
// sent.
if (clickClose) requireElement('.mask').addEventListener('click', offerClosing)
onBackKey(() => {
  if (backEvent !== null) view.opener?.call('EventUtil.trigger', backEvent)
  else if (!closeButton.hidden) view.close()
  else if (clickClose) offerClosing()
})
// Closes the layer together with the page that opened it.
const forgetOpener = view.opener?.on('close', () => view.close())
view.on('close', () => forgetOpener?.())
whenViewShown(() => requireElement('.waiting').focus({ preventScroll: true }))
