import { afterEach, expect, it, vi } from 'vitest'
import { Cell, DatePicker, PickerGroup, Popup, TimePicker } from 'vant'
import { type App, createApp, h, nextTick, reactive } from 'vue'
import '../../../tests/support/memoryPhone'
import DateTimeField from '../form/DateTimeField.vue'
import DaySheet from './index.vue'

let app: App
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

function mount(render: () => ReturnType<typeof h>) {
  app = createApp({ render })
  for (const part of [Cell, DatePicker, PickerGroup, Popup, TimePicker]) app.use(part)
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return root
}

const wheel = (place: number) => document.querySelectorAll<HTMLElement>('.van-picker-column')[place]!
const turnTo = (place: number, text: string) =>
  [...wheel(place).querySelectorAll('li')].find((entry) => entry.textContent === text)!.click()
const confirm = () => document.querySelector<HTMLElement>('.van-picker__confirm')!.click()

it.each([
  ['lies ahead stays', '2026-02-03', [], '2026-02-03'],
  ['has passed last year is replaced by today', '2025-12-20', [], '2026-01-05'],
  ['is the 31st becomes the last day when the user turns to a shorter month', '2026-01-31', ['02'], '2026-02-28'],
])('a deadline that %s', async (_, day, months, chosen) => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 8), toFake: ['Date'] })
  const onChoose = vi.fn()
  mount(() => h(DaySheet, { title: '整改期限', day, min: new Date(), open: true, onChoose }))
  await nextTick()
  for (const month of months) turnTo(1, month)
  await nextTick()
  confirm()
  await nextTick()
  expect(onChoose).toHaveBeenCalledWith(chosen)
})

it('confirming a time while its wheel still turns takes the value at which the wheel stops', async () => {
  const values = reactive({ moment: '2026-01-05 08:00' })
  const root = mount(() =>
    h(DateTimeField, {
      label: '完成时间',
      modelValue: values.moment,
      'onUpdate:modelValue': (moment: string | null) => {
        values.moment = moment!
      },
    }),
  )
  root.querySelector<HTMLElement>('.van-cell')!.click()
  await nextTick()
  const touch = (type: string, clientY: number) =>
    wheel(4).dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX: 0, clientY }] }))
  touch('touchstart', 200)
  touch('touchmove', 112)
  touch('touchend', 112)
  confirm()
  await nextTick()
  await nextTick()
  expect(values.moment).not.toBe('2026-01-05 08:00')
})
