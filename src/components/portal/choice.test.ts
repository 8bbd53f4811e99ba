import { Button, Cell, Empty, Loading } from 'vant'
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { ChoiceCell, usePortalTabChoice } from '.'

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  NativeUtil.session('areaPoint', { ProID: 'p' })
})

function connect(state: typeof EventUtil.NETWORK.NOW) {
  EventUtil.NETWORK.NOW = state
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
}

const cut = () => Promise.reject(new Error('cut'))

function open(forget = false) {
  const visible = ref(true)
  const list = vi.fn(() => Promise.resolve([{ name: '一标段' }, { name: '二标段' }]))
  const load = vi.fn(({ name }: { name: string }) => Promise.resolve(`${name}的楼栋`))
  const root = document.createElement('div')
  const app = createApp(
    defineComponent(() => {
      const choice = usePortalTabChoice({
        isVisible: () => visible.value,
        list,
        name: 'name',
        none: '无标段',
        noneFound: '没有标段',
        load,
        forget,
      })
      return () => [h(ChoiceCell, { choice, value: '' }), h('p', choice.data)]
    }),
  )
  for (const part of [Button, Cell, Empty, Loading]) app.use(part)
  app.mount(root)
  return {
    list,
    load,
    shows: (...texts: string[]) => vi.waitFor(() => expect(root.textContent.trim()).toBe(texts.join(''))),
    async showAgain() {
      visible.value = false
      await nextTick()
      visible.value = true
    },
    choose(name: string) {
      vi.spyOn(NativeUI, 'showList').mockResolvedValueOnce({ name })
      root.querySelector<HTMLElement>('.choice')!.click()
    },
    retry: () => root.querySelector('button')!.click(),
  }
}

it.each([
  ['keeps the old data, with the name of their section', false, ['以下仍是一标段的数据', '重新加载', '一标段的楼栋']],
  ['removes the old data when `forget` is set', true, ['获取数据失败', '重新加载']],
])('a choice whose data can not be loaded %s', async (_, forget, texts) => {
  const { load, shows, choose, retry } = open(forget)
  await shows('一标段', '一标段的楼栋')
  load.mockImplementationOnce(cut)
  choose('二标段')
  await shows('二标段', ...texts)
  retry()
  await shows('二标段', '二标段的楼栋')
})

it('without a network the tab says so, and loads after a tap on retry', async () => {
  connect(EventUtil.NETWORK.OFFLINE)
  const { list, shows, retry } = open()
  list
    .mockReset()
    .mockImplementationOnce(cut)
    .mockResolvedValue([{ name: '一标段' }])
  await shows('无标段', '当前无可用网络', '重新加载')
  connect(EventUtil.NETWORK.WIFI)
  retry()
  await shows('一标段', '一标段的楼栋')
})

it('the choices are loaded whenever the tab is shown, until there are some', async () => {
  const { list, shows, showAgain, retry } = open()
  list
    .mockReset()
    .mockImplementationOnce(cut)
    .mockResolvedValueOnce([])
    .mockResolvedValue([{ name: '一标段' }])
  await shows('无标段', '获取数据失败', '重新加载')
  retry()
  await shows('无标段')
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['没有标段']))
  await showAgain()
  await shows('一标段', '一标段的楼栋')
  await showAgain()
  expect(list).toHaveBeenCalledTimes(3)
})
