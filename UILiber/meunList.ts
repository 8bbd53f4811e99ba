import { shell } from '@shell'
import { element } from './shared/elements'
import './list'

const footer = element('footer')
footer.addEventListener('click', () => element('.mask').click())
shell.expose('displayBtnHandle', () => {
  footer.hidden = true
})
