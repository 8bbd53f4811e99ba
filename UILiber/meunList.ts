import { shell } from '@shell'
import { requireElement } from './shared/elements'
import { closeWithAnswer } from './list'
import { handleShellEvents } from './shared/question'

handleShellEvents(closeWithAnswer)

const footer = requireElement('footer')
footer.addEventListener('click', () => requireElement('.mask').click())
shell.expose('displayBtnHandle', () => {
  footer.hidden = true
})
