import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { useAcceptanceFilter } from './acceptanceFilter'

http.defaults.adapter = () => new Promise(() => {})

it('who is concerned and what is late count with the next load, a period once the bar has reported it', () => {
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me' }))
  const scope = effectScope()
  const { panel, filter, follow, take, reset } = scope.run(() =>
    useAcceptanceFilter({ SiteQueryList: [{ BuildingID: 'b' }] }, 'here'),
  )!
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
