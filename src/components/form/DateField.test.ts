import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp, h } from 'vue'
import { Cell, DatePicker, Popup } from 'vant'
import '../../../tests/support/memoryPhone'
import DateField from './DateField.vue'

let app: App
afterEach(() => app.unmount())

it('a tap before the page is in sight opens the sheet as any other: it gets the focus and gives it back', async () => {
  const root = document.body.appendChild(document.createElement('div'))
  app = createApp({ render: () => h(DateField, { label: '日期', modelValue: '2026-12-24' }) })
  for (const part of [Cell, DatePicker, Popup]) app.use(part)
  app.mount(root)
  const cell = root.querySelector<HTMLElement>('.van-cell')!
  cell.focus()
  cell.click()
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('dialog'))
  document.querySelector<HTMLElement>('.van-picker__cancel')!.click()
  await vi.waitFor(() => expect(document.activeElement).toBe(cell))
})
