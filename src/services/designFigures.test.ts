import { expect, it } from 'vitest'
import { designProblemNumbersByRegion, type CheckTypeNumber } from './designFigures'

it('lists for each region the problems of both kinds of inspection', () => {
  const row = (RegionOrgID: string, CheckType: number, Num?: number) =>
    ({ RegionOrgID, RegionOrgName: RegionOrgID, CheckType, Num }) as CheckTypeNumber
  const { areaList, countList, countList2 } = designProblemNumbersByRegion([
    row('华东', 1, 5),
    row('华东', 2, 4),
    row('华东', 1, 9),
    row('华南', 1, 3),
    row('华南', 2, 2),
    row('华北', 2, 1),
    row('西南', 3, 8),
  ])
  expect(areaList.map(({ RegionOrgName }) => RegionOrgName)).toEqual(['西南', '华北', '华南', '华东'])
  expect([countList, countList2]).toEqual([
    [0, 0, 3, 5],
    [0, 1, 2, 4],
  ])
})
