import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import type { PlanContents } from '@/services/measuredQuantity/planPoints'
import { MeasurePointsService } from '@/services/measuredQuantity/pointsService'
import MeasuredPlan from './MeasuredPlan.vue'

const known = { MeasureID: null, detailIds: new Map(), pointIds: new Map(), draftKeys: new Map(), seen: [] }
const contents = { childItems: [{}], planned: [], points: [], unsent: [], known } as unknown as PlanContents
vi.mock('@/services/measuredQuantity/planPoints', async (original) => ({
  ...(await original<object>()),
  readSubItems: () => Promise.resolve([{ MeasureItemID: 's', MeasureItemName: '垂直度' }]),
  readPlan: () => Promise.resolve(contents),
  mustWait: () => Promise.resolve(false),
  keepPoints: () => Promise.resolve(),
}))

it('nobody measures on while the points are on their way, with which the page closes', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  let fail = () => {}
  vi.spyOn(MeasurePointsService, 'SaveMeasure').mockReturnValue(
    new Promise((_, reject) => {
      fail = () => reject(new Error('cut'))
    }),
  )
  NativeUtil.createNativeTitleView()
  const root = document.createElement('div')
  const app = createApp(MeasuredPlan, { wish: { selectRoomArr: {}, selectMeasureItem: {} }, party: 1 }).provide(
    routeLocationKey,
    { query: {} } as never,
  )
  app.config.warnHandler = () => undefined
  app.mount(root)
  const isOpen = () => [!root.querySelector('.measured')!.hasAttribute('inert'), root.querySelector('section') !== null]
  const tapTitle = () => memoryPhone.current.natives[0]!.clicks.forEach((click) => click())
  tapTitle()
  await vi.waitFor(() => expect(isOpen()).toEqual([true, true]))
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  await vi.waitFor(() => expect(root.querySelector('van-dialog')!.getAttribute('show')).toBe('true'))
  root.querySelector('van-dialog')!.dispatchEvent(new Event('confirm'))
  tapTitle()
  await vi.waitFor(() => expect(isOpen()).toEqual([false, false]))
  fail()
  await vi.waitFor(() => expect(isOpen()).toEqual([true, false]))
  app.unmount()
})
