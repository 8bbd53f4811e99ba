import { beforeEach, expect, it, vi } from 'vitest'
import { readAreasWithDisinfections } from './disinfections'
import {
  readCountedPreventionMaterials,
  missingMaterialQuantity,
  missingMaterialQuantityText,
  readPreventionMaterialNeeds,
  stockLinesWithBothQuantities,
  readPreventionStockOfDayOrLast,
} from './stocks'

const answers: Record<string, unknown> = {}
const asked: [key: string, content: unknown][] = []
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: (key: string, { PostContent }: { PostContent: unknown }) => {
    asked.push([key, PostContent])
    const answer = answers[key]
    return Promise.resolve({
      PostContent: typeof answer === 'function' ? (answer as (wish: unknown) => unknown)(PostContent) : answer,
    })
  },
}))
beforeEach(() => {
  asked.length = 0
})

const count = (AntiepidemicMaterialID: string, NeedQuantity: number | null) => ({
  AntiepidemicMaterialID,
  NeedQuantity,
  StockQuantity: 12,
  LackQuantity: NeedQuantity && NeedQuantity - 12,
})

it('the counted materials of a day keep the order of the material list', async () => {
  answers.GetMaterialInventoryResponseModel = {
    AntiepidemicMaterialList: ['a', 'b', 'c'].map((AntiepidemicMaterialID) => ({ AntiepidemicMaterialID })),
    MaterialInventoryList: [count('c', 3), count('a', null), count('b', 0), count('c', 9)],
  }
  const shown = await readCountedPreventionMaterials('P', '2026-03-09')
  expect(shown.map(({ AntiepidemicMaterialID: id, NeedQuantity }) => [id, NeedQuantity])).toEqual([
    ['b', 0],
    ['c', 3],
  ])
  expect(asked[0]![1]).toEqual({ ProjectID: 'P', CheckDate: '2026/03/09' })
})

it('the form of a new day starts with the last stock, and only complete lines are sent', async () => {
  answers.GetMaterialInventoryResponseModel = ({ CheckDate }: { CheckDate: string | null }) =>
    CheckDate ? { MaterialInventoryList: [] } : { MaterialInventoryList: [count('a', 3)] }
  expect(await readPreventionStockOfDayOrLast('P', '2026-03-09')).toMatchObject({
    isOfDay: false,
    counts: [{ StockQuantity: 12 }],
  })

  answers.PersonnelRecordGetCount = 41
  answers.ParameterSettingsExtList = ['[已返工人数]*0.3', '', '1/0'].map((Value, index) => ({
    ParameterExtID: `m${index}`,
    Value,
  }))
  const lines = (await readPreventionMaterialNeeds('P')).map((line) => ({ ...line, StockQuantity: 12 }))
  expect(lines.map(({ NeedQuantity, expression }) => [NeedQuantity, expression])).toEqual([
    [12.3, '41*0.3'],
    [null, null],
    [null, '1/0'],
  ])
  expect(missingMaterialQuantityText(missingMaterialQuantity(lines[0]!))).toBe('0.3')
  expect(missingMaterialQuantityText(missingMaterialQuantity(lines[1]!))).toBe('——')
  expect(missingMaterialQuantityText(0)).toBe('0')
  lines[1]!.NeedQuantity = 5
  expect(
    stockLinesWithBothQuantities([lines[2]!, ...lines]).map(({ AntiepidemicMaterialID, ObjIndex }) => [
      AntiepidemicMaterialID,
      ObjIndex,
    ]),
  ).toEqual([
    ['m0', 0],
    ['m1', 1],
  ])
})

it('an area lists its disinfections from the oldest, those with unreadable photo addresses without photos', async () => {
  const record = (CreateTime: string, Appendix: string | null) => ({
    AreaID: 'a',
    CreaterName: '',
    CreateTime,
    Appendix,
  })
  answers.GetAntiepidemicAreaResponsetModel = {
    AreaList: [{ AreaID: 'a' }, { AreaID: 'b' }],
    AntiepidemicAreaList: [
      record('2026-03-09 14:00:00', '["x.jpg","y.jpg"]'),
      record('2026-03-09 08:00:00', '["x.jpg'),
      record('2026-03-09 09:00:00', '{}'),
    ],
  }
  const [area, empty] = await readAreasWithDisinfections('P', '2026-03-09')
  expect(area!.list.map(({ CreateTime, ImgList }) => [CreateTime.slice(11, 13), ImgList.length])).toEqual([
    ['08', 0],
    ['09', 0],
    ['14', 2],
  ])
  expect(empty!.list).toEqual([])
})
