import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { MATERIAL_ACCEPTANCE_EDIT_KEY, useMaterialRecord } from './materialRecord'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { id: 'm', call: 'changed', parent: 'list' } }) }))

it('the steps of a batch stand in their order, and one without a time takes none of them away', async () => {
  const track = (CreaterName: string, CreateTime: string | null) => ({
    TrackingModel: { CreaterName, CreateTime },
    ImageList: null,
  })
  const TrackList = [
    track('last', '2026/12/24 10:00:00'),
    track('first', '2026-12-23T10:00:00'),
    track('timeless', null),
  ]
  http.defaults.adapter = (config) =>
    Promise.resolve({
      data: JSON.stringify({
        State: 1,
        PostContent: { MaterialAcceptanceModel: { Status: 4 }, ItemList: null, TrackList },
      }),
      status: 200,
      statusText: '',
      headers: {},
      config,
    })
  const scope = effectScope()
  const { detail } = scope.run(useMaterialRecord)!
  await vi.waitFor(() =>
    expect(detail.data?.history.map(({ author }) => author)).toEqual(['timeless', 'first', 'last']),
  )
  scope.stop()
})

it('whoever has taken a step and goes back at once finds the list as it is now', async () => {
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/list' })
  const scope = effectScope()
  const { detail } = scope.run(useMaterialRecord)!
  await vi.waitFor(() => expect([detail.data?.model.Status, detail.loading]).toEqual([4, false]))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(list.calls).toEqual([])
  http.defaults.adapter = () => new Promise(() => undefined)
  EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)
  await vi.waitFor(() => expect(detail.loading).toBe(true))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(list.calls).toEqual([['EventUtil.trigger', 'changed', undefined]])
  scope.stop()
})
