import { shell } from '@shell'
import { LONGEST_TEXT } from '@/config/limits'
import type { InputExtras } from '@/native/ui/extras'
import { element } from './shared/elements'
import { startQuestion, takeShellEvents } from './shared/question'

const CANCELLED = 'none'

const { inputTitle, inputType, tips, max, warnTip } = shell.views.current().extras as InputExtras
const input = element<HTMLInputElement>('input')
input.type = inputType
input.maxLength = LONGEST_TEXT
input.placeholder = tips
element('#title').textContent = inputTitle

const cancel = () => answer(CANCELLED)
const answer = startQuestion(input, cancel)
takeShellEvents(answer)
element('.quiet').addEventListener('click', cancel)
element('form').addEventListener('submit', (event) => {
  event.preventDefault()
  if (max !== null && [...input.value].length > max) element('.warning').textContent = warnTip
  else answer(input.value)
})
