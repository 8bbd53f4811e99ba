import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import CountField from './CountField.vue'

it.each([
  ['12', 12],
  ['0.5', 0],
  ['.5', 0],
])('"%s", typed as a count, leaves %i', async (typed, left) => {
  const count = ref<number | ''>('')
  const update = (value: number | '') => (count.value = value)
  const app = createApp(() =>
    h(CountField, { label: '', max: 99, modelValue: count.value, 'onUpdate:modelValue': update }),
  )
  const root = document.createElement('div')
  app.mount(root)
  const field = root.querySelector('input')!
  for (const key of typed) {
    field.value += key
    field.dispatchEvent(new Event('input'))
    await nextTick()
    await nextTick()
  }
  expect(count.value).toBe(left)
  app.unmount()
})
