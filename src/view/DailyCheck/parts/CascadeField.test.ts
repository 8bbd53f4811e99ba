import { afterEach, expect, it, vi } from 'vitest'
import { type App, createApp, h, ref } from 'vue'
import { Cell, Empty, Picker, Popup } from 'vant'
import { pause } from '@/utils/pause'
import '../../../../tests/support/memoryPhone'
import CascadeField, { type CascadeFieldGroup } from './CascadeField.vue'

let app: App
afterEach(() => app.unmount())

it('confirming an empty list keeps the choice, and entries that load later can be chosen', async () => {
  const tree = ref<CascadeFieldGroup[]>([])
  const chosen = vi.fn()
  const root = document.body.appendChild(document.createElement('div'))
  app = createApp({
    render: () =>
      h(CascadeField, {
        label: '工种',
        value: '木工',
        chosenValues: ['1'],
        tree: tree.value,
        emptyText: '没有工种',
        onChoose: chosen,
      }),
  })
  for (const part of [Cell, Empty, Picker, Popup]) app.use(part)
  app.mount(root)
  const confirm = async () => {
    root.querySelector<HTMLElement>('.van-cell')!.click()
    await pause(0)
    document.querySelector<HTMLElement>('.van-picker__confirm')!.click()
    await pause(0)
  }
  await confirm()
  expect(chosen).not.toHaveBeenCalled()
  expect(document.querySelector('.van-picker')!.textContent).toContain('没有工种')
  tree.value = [{ text: '木工', value: '1', children: [{ text: '模板工', value: '2' }] }]
  await confirm()
  expect(chosen.mock.calls).toMatchObject([[[{ value: '1' }, { value: '2' }]]])
})
