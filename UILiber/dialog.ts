import { shell } from '@shell'
import type { DialogExtras } from '@/native/ui/extras'
import { createButton, requireElement, writeText } from './shared/elements'
import { showQuestionDialog, handleShellEvents } from './shared/question'

const { dialogTitle, dialogContent, dialogButtons } = shell.views.current().extras as DialogExtras

writeText(requireElement('#title'), dialogTitle)
writeText(requireElement('#content'), dialogContent)

const answer = showQuestionDialog(requireElement('.box'))
handleShellEvents(answer)
requireElement('.mask').addEventListener('click', () => answer(-1))
requireElement('footer').append(
  ...(dialogButtons.length ? dialogButtons : ['确定']).map((entry, index) => {
    const { text, tone } = typeof entry === 'string' ? { text: entry, tone: entry === '取消' && 'quiet' } : entry
    const made = createButton(text, () => answer(index))
    if (tone) made.classList.add(tone)
    return made
  }),
)
