import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import LabelInput from './LabelInput.vue'

it('a label includes the word that the keyboard is still composing', () => {
  const done = vi.fn()
  const root = document.createElement('div')
  createApp(() => h(LabelInput, { start: '裂缝', color: 'red', onDone: done })).mount(root)
  const field = root.querySelector('textarea')!
  field.dispatchEvent(new Event('compositionstart'))
  field.value = '裂缝C30'
  field.dispatchEvent(new Event('input'))
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  expect(done).toHaveBeenCalledWith('裂缝C30')
})
