import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUI } from '@/native/ui'
import Detail from './detail.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { id: 'a', parent: 'pileFoundation', call: 'changed' } }) }))
vi.mock('@/services/pileFoundation', async (load) => ({
  ...(await load()),
  GetPilingAcceptanceResponseModel: () =>
    Promise.resolve({
      PilingAcceptanceModel: { PilingAcceptanceID: 'a', Status: 1, CreaterID: 'me' },
      PilingAcceptanceImgList: null,
    }),
  PilingAcceptanceDelete: () => Promise.reject(new Error('cut')),
}))

it('going back after a lost response to a deletion reloads the drawing', async () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me' }))
  const drawing = memoryPhone.create({ id: 'drawing', address: '_www/application/index.html#/pileFoundation' })
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const root = document.createElement('div')
  const app = createApp(Detail)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => root.querySelector<HTMLElement>('.foot van-button')!.click())
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['删除失败']))
  expect(drawing.calls).toEqual([])
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(drawing.calls).toEqual([['EventUtil.trigger', 'changed', undefined]])
  app.unmount()
})
