import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useAcceptanceFilter } from './acceptanceFilter'

vi.mock('@/app/request', async (original) => ({ ...await original<object>(), post: () => new Promise(() => {}) }))

it('who is concerned and what is late count with the next load, a period once the bar has reported it', () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me' }))
  const scope = effectScope()
  const { panel, filter, follow, take, reset } = scope.run(() => useAcceptanceFilter({ SiteQueryList: [{ BuildingID: 'b' }] }, 'here'))!
  const first = { IsDeleted: false, OrderBy: 'CreateTime desc', ProID: 'here', SiteQueryList: [{ BuildingID: 'b' }] }
  Object.assign(panel.value, { type: 1, IsOverdue: 0, dataSelect: 0 })
  expect(filter.value).toEqual(first)
  follow()
  expect(filter.value).toEqual({ ...first, AcceptanceAccountStr: 'me', IsOverdue: 0 })
  take()
  expect(filter.value).toMatchObject({ dataSelect: 0, StarCreateTime: expect.stringMatching(/ 00:00:00$/) as string })
  reset()
  expect(filter.value).toEqual({ IsDeleted: false, OrderBy: 'CreateTime desc', ProID: 'here' })
  scope.stop()
})
