import { expect, it } from 'vitest'
import { createWholeNumberFormat } from './wholeNumbers'

it.each([
  ['12.75', '12'],
  ['0.5', '0'],
  ['.5', '0'],
  ['007', '7'],
  ['0', '0'],
  ['105', '105'],
  ['-3', ''],
])('"%s", typed or pasted, leaves "%s"', (typed, left) => {
  expect(createWholeNumberFormat().format(typed)).toBe(left)
  const { format } = createWholeNumberFormat()
  expect([...typed].reduce((text, key) => format(text + key), '')).toBe(
    left.replace(/^$/, typed.startsWith('-') ? '3' : ''),
  )
})

it('with `signed`, keeps a minus sign', () => {
  const { format } = createWholeNumberFormat({ signed: true })
  expect([...'-12.7'].reduce((text, key) => format(text + key), '')).toBe('-12')
})

it('accepts further digits after the field was left', () => {
  const { format, end } = createWholeNumberFormat()
  format('12.')
  end()
  expect(format('127')).toBe('127')
})
