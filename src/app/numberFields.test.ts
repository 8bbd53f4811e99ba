import { expect, it } from 'vitest'
import { correctNumberTyping } from './numberFields'

it('a tapped 0 is selected, so that the next digits replace it, and Chinese digits count in every number field', () => {
  correctNumberTyping()
  const fields = ['input', 'textarea'].map((tag) => document.createElement(tag) as HTMLInputElement)
  document.body.replaceChildren(...fields)
  for (const field of fields) {
    field.inputMode = 'decimal'
    field.value = '0'
    field.setSelectionRange(0, 0)
    field.click()
    expect([field.selectionStart, field.selectionEnd]).toEqual([0, 1])
    field.value = '３６。５'
    field.dispatchEvent(new Event('input', { bubbles: true }))
    expect(field.value).toBe('36.5')
  }
})
