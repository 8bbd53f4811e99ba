import { shell } from '@shell'
import type { DialogExtras } from '@/native/ui/extras'
import { button, element, writeText } from './shared/elements'
import { startQuestion, takeShellEvents } from './shared/question'

const { dialogTitle, dialogContent, dialogButtons } = shell.views.current().extras as DialogExtras

writeText(element('#title'), dialogTitle)
writeText(element('#content'), dialogContent)

const answer = startQuestion(element('.box'))
takeShellEvents(answer)
element('.mask').addEventListener('click', () => answer(-1))
element('footer').append(
  ...(dialogButtons.length ? dialogButtons : ['确定']).map((entry, index) => {
    const { text, tone } = typeof entry === 'string' ? { text: entry, tone: entry === '取消' && 'quiet' } : entry
    const made = button(text, () => answer(index))
    if (tone) made.classList.add(tone)
    return made
  }),
)
