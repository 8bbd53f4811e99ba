import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { findMistakeMessage } from '@/components/form'
import { designCheckItemPath, type DesignCheckItem, type DesignImage } from '@/services/designInspection'
import { withUploadedDesignPhotos } from '@/services/designInspection/photos'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useDesignProblemChoosers } from './designChoices'
import {
  localDesignProblemFromValues,
  designProblemChecks,
  type DesignProblemValues,
  emptyDesignProblemValues,
  newDesignProblemValues,
  storeLatestDesignChoices,
} from './designValues'

const ui = vi.hoisted(() => ({ showList: vi.fn() }))
vi.mock('@/native/ui', () => ({ NativeUI: ui }))
vi.mock('@/sync/photos', async (original) => ({
  ...(await original<object>()),
  sendPhotos: (photos: { source: string }[]) =>
    Promise.resolve(photos.map(({ source }) => ({ Address: `sent/${source}` }))),
}))

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers({ now: new Date(2027, 11, 30, 0, 30) })
})
afterEach(() => {
  vi.useRealTimers()
})

it('default dates are counted from today, and disappear when a choice needs no date', async () => {
  const values = emptyDesignProblemValues()
  expect(values).toMatchObject({ CreateTime: '2027-12-30', DrawingTime: '2028-01-02', RectificationDate: null })
  const choices = useDesignProblemChoosers(values, () => [], false)
  for (const [choose, id, dates] of [
    ['chooseType', 1, { RectificationDate: '2028-01-06' }],
    ['chooseType', 3, { RectificationDate: null }],
    ['chooseChange', 0, { DrawingTime: null }],
    ['chooseChange', 1, { DrawingTime: '2028-01-02' }],
  ] as const) {
    ui.showList.mockResolvedValueOnce({ id })
    await choices[choose]()
    expect(values).toMatchObject(dates)
  }
})

const batch = (DesignInspectionBatchID: string) => ({
  DesignInspectionBatchID,
  DesignInspectionTemplateID: 't',
  ParentProjectID: 'p',
  ParentProName: '一期',
  ParentProjectOrgID: 'o',
  PrincipalID: 'region',
  PrincipalName: '沈佳宁',
  PrincipalOrgID: 'r',
})

it('a new problem takes over the people of the last one in its batch, but not its description', () => {
  const last = {
    ...emptyDesignProblemValues(),
    RectificationType: 1,
    RectificationDate: '2027-01-01',
    ProblemDescription: '净高不足',
  }
  storeLatestDesignChoices({ ...last, DesignInspectionBatchID: 'a', PrincipalID: 'g', RetestID: 'x' })
  storeLatestDesignChoices({ ...last, DesignInspectionBatchID: 'b', PrincipalID: 't' })
  expect({ ...emptyDesignProblemValues(), ...newDesignProblemValues(batch('a')) }).toMatchObject({
    PrincipalID: 'g',
    RetestID: 'region',
    RectificationDate: '2028-01-06',
    ProblemDescription: '',
  })
  expect({ ...emptyDesignProblemValues(), ...newDesignProblemValues(batch('c')) }).toMatchObject({
    PrincipalID: null,
    RectificationDate: null,
  })
})

it('the request for an edited problem holds new and kept photos, and marks the removed ones as deleted', async () => {
  const stored = (id: string) => ({ DesignInspectionCheckProblemImgID: id, FileUrl: `${id}.jpg`, thumb: `${id}.s.jpg` })
  const [kept, removed, redrawn] = [stored('kept'), stored('removed'), stored('redrawn')]
  const photos = [
    { source: 'plain' },
    kept,
    { source: 'drawing', foreground: 'layer.png' },
  ] as DesignProblemValues['photos']
  const { CheckProblemModel, BaseInfoModel } = await withUploadedDesignPhotos(
    localDesignProblemFromValues({ ...emptyDesignProblemValues(), photos }, [kept, removed, redrawn]),
    () => undefined,
  )
  const [first, second, third, ...markers] = BaseInfoModel.ProblemImagesList
  expect([first, second, third].map((image) => (image as DesignImage).FileUrl)).toEqual([
    'sent/drawing',
    'sent/plain',
    'kept.jpg',
  ])
  expect(third).toMatchObject({ DesignInspectionCheckProblemImgID: 'kept' })
  expect(markers).toEqual(['removed', 'redrawn'].map((id) => ({ DesignInspectionCheckProblemImgID: id, IsDeleted: 1 })))
  expect(CheckProblemModel.ImgUrl).toBe('sent/drawing')
})

it('the path of a check item holds all its known ancestors', () => {
  const items = [
    ['top', '0'],
    ['part', 'top'],
    ['item', 'part'],
    ['orphan', 'gone'],
    ['one', 'other'],
    ['other', 'one'],
  ].map(([DesignInspectionCheckItemID, ParentID]) => ({ DesignInspectionCheckItemID, ParentID }) as DesignCheckItem)
  const pathOf = (index: number) =>
    designCheckItemPath(items, items[index]!)
      .map((item) => item.DesignInspectionCheckItemID)
      .join()
  expect([pathOf(2), pathOf(0), pathOf(3), pathOf(4)]).toEqual(['top,part,item', 'top', 'orphan', 'other,one'])
})

it.each<[string, Partial<DesignProblemValues>, string | undefined]>([
  ['complete', {}, undefined],
  ['without a deadline', { RectificationDate: null }, '请选择整改期限'],
  ['left by agreement', { RectificationType: 2, RectificationDate: null }, undefined],
  ['without its drawing date', { DrawingTime: null }, '请选择出图时间'],
  ['without a re-inspector', { RetestID: null }, '请选择其他责任人'],
])('checks the required values of a problem that is %s', (_name, change, mistake) => {
  const complete = {
    ...emptyDesignProblemValues(),
    photos: [{ source: 'a' }],
    Position: '样板房',
    DesignInspectionCheckItemID: 'i',
    RectificationType: 1,
    RectificationDate: '2028-01-06',
    ProblemDescription: '净高不足',
    Solution: '上翻',
    PrincipalID: 'g',
    RetestID: 'r',
  }
  expect(findMistakeMessage({ ...complete, ...change }, designProblemChecks)).toBe(mistake)
})
