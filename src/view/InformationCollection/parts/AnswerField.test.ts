import { expect, it } from 'vitest'
import { createApp, h, nextTick, reactive } from 'vue'
import { Field } from 'vant'
import '../../../../tests/support/memoryPhone'
import { COLUMN, type FillColumn } from '@/services/informationCollection'
import AnswerField from './AnswerField.vue'

it('a percentage that nobody has entered is none, and one that was taken out is 0', async () => {
  const column = reactive({ ColumnName: '完成比例', ColumnProperties: COLUMN.PERCENT, ColumnValue: '' } as FillColumn)
  const root = document.createElement('div')
  const app = createApp({ render: () => h(AnswerField, { column }) })
  app.use(Field)
  app.mount(root)
  const field = root.querySelector('input')!
  const type = async (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
    await nextTick()
    return column.ColumnValue
  }
  expect([field.value, column.ColumnValue]).toEqual(['', ''])
  expect([await type('35'), await type('')]).toEqual([35, 0])
  app.unmount()
})
