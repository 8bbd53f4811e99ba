import { afterEach, expect, it, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef } from 'vue'
import type { ShownMaterialBatch } from './materialRecord'
import TestTab from './TestTab.vue'

vi.mock('./TestResultForm.vue', () => ({
  default: { emits: ['entered'], template: '<button @click="$emit(\'entered\')">送检合格</button>' },
}))

const batch = () =>
  ({ model: { MaterialAcceptanceID: 'm', IsInspection: true }, history: [] }) as unknown as ShownMaterialBatch
const record = shallowRef(batch())
const changed = vi.fn()
const app = createApp({ render: () => h(TestTab, { record: record.value, steps: ['passTest'], onChanged: changed }) })
afterEach(() => app.unmount())

it('after a test result was sent, its form stays hidden until the batch has been reloaded', async () => {
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  root.querySelector('button')!.click()
  await nextTick()
  expect([changed.mock.calls.length, root.querySelector('button')]).toEqual([1, null])
  record.value = batch()
  await nextTick()
  expect(root.querySelector('button')).toBeTruthy()
})
