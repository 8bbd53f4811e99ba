import { expect, it } from 'vitest'
import { useTypingEnd } from '.'

it.each([
  ['leaves', true],
  ['stays in', false],
])('a tap after which the focus %s the field ends the typing; the next one counts', (_, leaves) => {
  const field = document.body.appendChild(document.createElement('textarea'))
  const { noteEnd, hasJustEnded } = useTypingEnd()
  field.addEventListener('focusout', noteEnd)
  field.focus()
  if (leaves) field.blur()
  expect([hasJustEnded(), document.activeElement === field, hasJustEnded()]).toEqual([true, false, false])
})
