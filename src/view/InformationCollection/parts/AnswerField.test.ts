import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp, h, nextTick, reactive } from 'vue'
import { Cell, DatePicker, Field, Popup } from 'vant'
import '../../../../tests/support/memoryPhone'
import { ANSWER_COLUMN_TYPE, type FillColumn } from '@/services/informationCollection'
import AnswerField from './AnswerField.vue'

let app: App
afterEach(() => app.unmount())

function mount(column: () => FillColumn) {
  app = createApp({ render: () => h(AnswerField, { column: column() }) })
  for (const part of [Cell, DatePicker, Field, Popup]) app.use(part)
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  return root
}

it('a percentage field is empty until the user types, and after he has deleted his input', async () => {
  const column = reactive({
    ColumnName: '完成比例',
    ColumnProperties: ANSWER_COLUMN_TYPE.PERCENT,
    ColumnValue: '',
  } as FillColumn)
  const field = mount(() => column).querySelector('input')!
  const type = async (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
    await nextTick()
    return column.ColumnValue
  }
  expect([field.value, column.ColumnValue]).toEqual(['', ''])
  expect([await type('35'), await type('')]).toEqual([35, null])
})

it('a date field can show and offer dates long ago', async () => {
  const column = {
    ColumnName: '拿地日期',
    ColumnProperties: ANSWER_COLUMN_TYPE.DATE,
    ColumnValue: '2003-06-01',
  } as FillColumn
  const root = mount(() => column)
  root.querySelector<HTMLElement>('.van-cell')!.click()
  const shown = () =>
    [...document.querySelectorAll('.van-picker-column__item--selected')].map((item) => item.textContent)
  await vi.waitFor(() => expect(shown()).toEqual(['2003', '06', '01']))
})
