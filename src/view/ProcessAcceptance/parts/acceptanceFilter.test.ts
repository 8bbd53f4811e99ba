import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { chooseFilterOption, type ListFilterItem } from '@/components/filterBar/items'
import { type PlaceNode, ProblemListService } from '@/services/checkProblems'
import { useAcceptanceFilter } from './acceptanceFilter'

http.defaults.adapter = () => new Promise(() => {})

it('the filters "与我相关" and "按进度" apply at the next load, a period only when the filter bar is confirmed', () => {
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

it('the building given by a report stays in the filter, even if the user confirms another filter before the buildings load', async () => {
  const scope = effectScope()
  const SiteQueryList = [{ BuildingID: 'b' }]
  let answer: (buildings: PlaceNode[]) => void = () => {}
  vi.spyOn(ProblemListService, 'BuildingGetBuildingDetailList').mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  const { items, filter, take } = scope.run(() => useAcceptanceFilter({ SiteQueryList }, 'here'))!
  chooseFilterOption(items[0] as ListFilterItem, 0)
  take()
  expect(filter.value).toMatchObject({ Status: expect.anything() as unknown, SiteQueryList })
  answer([{ BuildingID: 'b', title: '2栋', children: [] }])
  await vi.waitFor(() => expect(items[1]!.title).toBe('2栋'))
  take()
  expect(filter.value).toMatchObject({ SiteQueryList })
  scope.stop()
})
