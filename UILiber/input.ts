import { shell } from '@shell'
import { MAX_TEXT_LENGTH } from '@/config/limits'
import type { InputExtras } from '@/native/ui/extras'
import { requireElement } from './shared/elements'
import { showQuestionDialog, handleShellEvents } from './shared/question'

const CANCELLED = 'none'

const { inputTitle, inputType, tips, max, warnTip, start } = shell.views.current().extras as InputExtras
const input = requireElement<HTMLInputElement>('input')
input.type = inputType
input.maxLength = MAX_TEXT_LENGTH
input.placeholder = tips
input.value = start
requireElement('#title').textContent = inputTitle

const cancel = () => answer(CANCELLED)
const answer = showQuestionDialog(input, cancel)
handleShellEvents(answer)
requireElement('.quiet').addEventListener('click', cancel)
input.addEventListener('beforeinput', (event) => {
  // A number field drops "。": 1。5 would become 15.
  if (inputType !== 'number' || event.data !== '。') return
  event.preventDefault()
  document.execCommand('insertText', false, '.')
})
requireElement('form').addEventListener('submit', (event) => {
  event.preventDefault()
  if (max !== null && [...input.value].length > max) requireElement('.warning').textContent = warnTip
  else answer(input.value)
})
