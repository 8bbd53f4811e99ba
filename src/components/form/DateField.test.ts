import { afterEach, expect, it, vi } from 'vitest'
import { type App, type Component, createApp, h } from 'vue'
import { Cell, DatePicker, PickerGroup, Popup, TimePicker } from 'vant'
import '../../../tests/support/memoryPhone'
import DateField from './DateField.vue'
import DateTimeField from './DateTimeField.vue'

/** Some phones start with a wrong date after their battery was empty. */
vi.hoisted(() => vi.setSystemTime('2015-01-01'))

let app: App
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

function mount(field: Component, props: object) {
  const root = document.body.appendChild(document.createElement('div'))
  app = createApp({ render: () => h(field, { label: '日期', ...props }) })
  for (const part of [Cell, DatePicker, PickerGroup, Popup, TimePicker]) app.use(part)
  app.mount(root)
  return root.querySelector<HTMLElement>('.van-cell')!
}

it('a tap on a date field before the first paint opens its sheet, which takes the focus and gives it back', async () => {
  const cell = mount(DateField, { modelValue: '2026-12-24' })
  cell.focus()
  cell.click()
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('dialog'))
  document.querySelector<HTMLElement>('.van-picker__cancel')!.click()
  await vi.waitFor(() => expect(document.activeElement).toBe(cell))
})

it.each([
  ['a day', DateField, {}],
  ['a deadline', DateField, { min: new Date('2026-12-24') }],
  ['a moment', DateTimeField, {}],
])('today can be chosen as %s after the phone has corrected a wrong date', async (_, field, more) => {
  vi.setSystemTime('2026-12-24')
  const choose = vi.fn<(chosen: string) => void>()
  mount(field, { modelValue: '', 'onUpdate:modelValue': choose, ...more }).click()
  await vi.waitFor(() => expect(document.querySelector('.van-picker-column')?.textContent).toContain('2027'))
  document.querySelector<HTMLElement>('.van-picker__confirm')!.click()
  await vi.waitFor(() => expect(choose).toHaveBeenCalledWith(expect.stringContaining('2026-12-24')))
})
