import { shell } from '@shell'
import { element } from './shared/elements'
import { answer } from './list'
import { takeShellEvents } from './shared/question'

takeShellEvents(answer)

const footer = element('footer')
footer.addEventListener('click', () => element('.mask').click())
shell.expose('displayBtnHandle', () => {
  footer.hidden = true
})
