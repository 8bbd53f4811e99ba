import { shell } from '@shell'
import type { DialogExtras } from '@/native/ui/extras'
import { button, element, writeText } from './shared/elements'
import { startQuestion } from './shared/question'

const { dialogTitle, dialogContent, dialogButtons } = shell.views.current().extras as DialogExtras

writeText(element('#title'), dialogTitle)
writeText(element('#content'), dialogContent)

const answer = startQuestion(element('.box'))
element('.mask').addEventListener('click', () => answer(-1))
element('footer').append(...(dialogButtons.length ? dialogButtons : ['确定']).map((label, index) => {
  const made = button(label, () => answer(index))
  made.classList.toggle('quiet', label === '取消')
  return made
}))
