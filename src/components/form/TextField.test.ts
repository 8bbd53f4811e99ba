import { Field } from 'vant'
import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { correctNumberTyping } from '@/app/numberFields'
import TextField from './TextField.vue'

correctNumberTyping()

/** Types a text into a field; returns the resulting value and what the field then shows. */
async function entered(typed: string, props: { label: string; type?: 'number' }) {
  const value = ref<string | null>('')
  const root = document.body.appendChild(document.createElement('div'))
  createApp(() =>
    h(TextField, { ...props, modelValue: value.value, 'onUpdate:modelValue': (text) => (value.value = text) }),
  )
    .use(Field)
    .mount(root)
  const field = root.querySelector<HTMLInputElement>('input, textarea')!
  field.value = typed
  field.dispatchEvent(new Event('input'))
  await nextTick()
  return [value.value, field.value]
}

it('a pasted name with line breaks becomes one paragraph, in the value and in the field', async () => {
  const name = '钢绞线 （含锚具）'
  expect(await entered('钢绞线\n（含锚具）\n', { label: '材料名称' })).toEqual([name, name])
})

it.each(['-2。5', '－２．５'])(
  '"%s", typed with a Chinese keyboard into a number field, becomes -2.5',
  async (typed) => {
    expect(await entered(typed, { label: '申报金额', type: 'number' })).toEqual(['-2.5', '-2.5'])
  },
)
