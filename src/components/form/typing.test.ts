import { Field } from 'vant'
import { expect, it } from 'vitest'
import { createApp, h } from 'vue'
import { cleanPhoneNumber, useTypingEnd } from '.'

it.each([
  ['leaves', true],
  ['stays in', false],
])('a tap after which the focus %s the text field only ends the typing; the next tap counts', (_, leaves) => {
  const field = document.body.appendChild(document.createElement('textarea'))
  const { noteEnd, hasJustEnded } = useTypingEnd()
  field.addEventListener('focusout', noteEnd)
  field.focus()
  if (leaves) field.blur()
  expect([hasJustEnded(), document.activeElement === field, hasJustEnded()]).toEqual([true, false, false])
})

it.each(['138 0013 8000', '\u202d+86 138-0013-8000\u202c'])(
  'the pasted phone number %j is reduced to its 11 digits',
  (copied) => {
    const taken: string[] = []
    const root = document.createElement('div')
    const field = { type: 'digit', maxlength: 11, 'onUpdate:modelValue': (text: string) => taken.push(text) } as const
    createApp(() => h(Field, { ...field, onInputCapture: cleanPhoneNumber })).mount(root)
    const input = root.querySelector('input')!
    input.value = copied
    input.dispatchEvent(new Event('input'))
    expect(taken).toEqual(['13800138000'])
  },
)
