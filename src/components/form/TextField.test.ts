import { Field } from 'vant'
import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import TextField from './TextField.vue'

it('a name that was copied with its line breaks stays one paragraph, and so it is shown', async () => {
  const name = ref<string | null>('')
  const root = document.createElement('div')
  createApp(() =>
    h(TextField, { label: '材料名称', modelValue: name.value, 'onUpdate:modelValue': (text) => (name.value = text) }),
  )
    .use(Field)
    .mount(root)
  const field = root.querySelector('textarea')!
  field.value = '钢绞线\n（含锚具）'
  field.dispatchEvent(new Event('input'))
  await nextTick()
  expect([name.value, field.value]).toEqual(['钢绞线 （含锚具）', '钢绞线 （含锚具）'])
})
