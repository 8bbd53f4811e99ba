import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { EventUtil } from '@/app/events'
import { type CheckItemNode, INSPECTION_CLASS_STATUS } from '@/services/specialInspection'
import type { TaskRunner } from './acting'
import { useInspectionClasses } from './classes'
import type { InspectionPage } from './inspection'
import { useMeasurementMerging } from './newestResult'
import type { EditedInspectionBatch } from './openBatch'
import { useInspectionBatchOverview } from './overview'
import { useInspectionClassSubmission } from './scoring'

const service = vi.hoisted(() => ({
  InspectionBatchGetInspectionBatchChildInfo: vi.fn(),
  downloadInspectionBatches: vi.fn(),
  readStoredInspectionBatch: vi.fn(),
  updateStoredInspectionBatch: () => Promise.resolve(),
  InspectionBatchSupplementaryUpdate: vi.fn(),
  InspectionBatchInspectionBatchComplete: vi.fn(),
  InspectionBatchComplete: vi.fn(),
  readCheckItemsOfClass: (id: string) => Promise.resolve([{ InspectionCheckItemID: `wall of ${id}` }]),
}))
vi.mock('@/services/specialInspection', async (original) => ({ ...(await original<object>()), ...service }))
const ui = vi.hoisted(() => ({ showDialog: vi.fn(), showWaiting: vi.fn() }))
vi.mock('@/native/ui', () => ({ NativeUI: ui }))

beforeEach(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

const [LOOK, HERS, MINE] = [0, 1, 2]

it.each([
  ['her result counts, with the photos of both', HERS, [20, 'hers.jpg', 'mine.jpg']],
  ['the user checks first, nothing is merged', LOOK, null],
  ['his result counts, with the photos of both', MINE, [10, 'mine.jpg', 'hers.jpg']],
])('when a colleague has measured the item, too, the user chooses: %s', async (_, answer, result) => {
  service.InspectionBatchGetInspectionBatchChildInfo.mockResolvedValue({
    InspectionBatchMeasureDetailList: [
      { InspectionBatchDetailID: 'd', InspectionCheckItemID: 'wall', Total: 20, Burst: 1, UpdateName: '周敏' },
    ],
    InspectionBatchMeasureImgList: [{ BusinessID: 'd', FileUrl: 'hers.jpg' }],
  })
  ui.showDialog.mockResolvedValue(answer)
  const item = { obj: { InspectionCheckItemID: 'wall' }, children: [] } as unknown as CheckItemNode
  const joined = await useMeasurementMerging()({} as never, item, {
    Total: 10,
    Burst: 0,
    photos: [{ FileUrl: 'mine.jpg' }],
  })
  expect(ui.showDialog.mock.lastCall![1]).toContain('周敏')
  expect(joined && [joined.values.Total, ...joined.values.photos.map(({ FileUrl }) => FileUrl)]).toEqual(result)
})

it('a photo removed after a lost response stays removed, also when the item has a new result', async () => {
  const answer = (Total?: number, ...photos: string[]) =>
    service.InspectionBatchGetInspectionBatchChildInfo.mockResolvedValue({
      InspectionBatchMeasureDetailList: Total
        ? [{ InspectionBatchDetailID: 'd', InspectionCheckItemID: 'wall', Total, Burst: 0 }]
        : [],
      InspectionBatchMeasureImgList: photos.map((FileUrl) => ({ BusinessID: 'd', FileUrl })),
    })
  const item = { obj: { InspectionCheckItemID: 'wall' }, children: [] } as unknown as CheckItemNode
  const overNewest = useMeasurementMerging()
  const photos = [
    { source: 'a.jpg', FileUrl: 'a.jpg' },
    { source: 'b.jpg', FileUrl: 'b.jpg' },
  ]
  const measure = async (Total: number) =>
    (await overNewest({} as never, item, { Total, Burst: 0, photos }))?.values.photos.map(({ FileUrl }) => FileUrl)
  answer()
  expect(await measure(10)).toEqual(['a.jpg', 'b.jpg'])
  answer(10, 'a.jpg', 'b.jpg')
  photos.pop()
  expect(await measure(10)).toEqual(['a.jpg'])

  Object.assign(item, { Total: 10, Burst: 0, Imgs: [{ FileUrl: 'sent.jpg' }] })
  answer(10, 'sent.jpg')
  photos.splice(0, 1, { source: 'sent.jpg', FileUrl: 'sent.jpg' })
  expect(await measure(12)).toEqual(['sent.jpg'])
})

it('reading the batch again keeps unsaved entries and adds what a colleague has saved', () => {
  const batch = (Note: string, ...photos: string[]) =>
    ({
      InspectionBatchID: 'b',
      Note,
      ImageList: photos.map((FileUrl) => ({ FileUrl })),
    }) as unknown as EditedInspectionBatch
  const currentBatch = ref(batch('', 'a.jpg'))
  const page = { currentBatch, classes: ref([]), comprehensiveGroup: {} } as unknown as InspectionPage
  const { hasWork, forget } = effectScope().run(() => useInspectionBatchOverview(page, vi.fn()))!
  currentBatch.value.SituationDescription = '已看'
  currentBatch.value.ImageList.push({ source: '_doc/mine.jpg' })
  for (const again of [1, 2]) {
    currentBatch.value = batch(`${again}`, 'a.jpg', 'hers.jpg')
    expect(currentBatch.value).toMatchObject({
      Note: `${again}`,
      SituationDescription: '已看',
      ImageList: [{ FileUrl: 'a.jpg' }, { source: '_doc/mine.jpg' }, { FileUrl: 'hers.jpg' }],
    })
    expect(hasWork()).toBe(true)
  }
  forget()
  currentBatch.value = batch('2', 'a.jpg', 'hers.jpg')
  expect(currentBatch.value.ImageList).toHaveLength(2)
  expect(hasWork()).toBe(false)
})

it('saving a description keeps the area and the photos that a colleague has saved meanwhile', async () => {
  const batch = {
    InspectionBatchID: 'b',
    IsOpenScore: false,
    ConstructionArea: null,
    SituationDescription: null,
    ImageList: [{ FileUrl: 'a.jpg' }],
  }
  const currentBatch = ref(batch as unknown as EditedInspectionBatch)
  const act = ((task) => task(() => undefined)) as TaskRunner
  const page = { currentBatch, classes: ref([]), comprehensiveGroup: {} } as unknown as InspectionPage
  const { save } = effectScope().run(() => useInspectionBatchOverview(page, act))!
  currentBatch.value.SituationDescription = '已看'
  service.readStoredInspectionBatch.mockResolvedValue({ ...batch, pics: ['a.jpg'] })
  // The next download brings the area and the photo that the colleague has saved.
  service.downloadInspectionBatches.mockImplementationOnce(() => {
    service.readStoredInspectionBatch.mockResolvedValue({ ...batch, ConstructionArea: 3, pics: ['a.jpg', 'hers.jpg'] })
    return Promise.resolve()
  })
  service.InspectionBatchSupplementaryUpdate.mockResolvedValue({ InspectionBatchModel: {} })
  await save()
  expect(service.InspectionBatchSupplementaryUpdate.mock.lastCall![0]).toMatchObject({
    PostContent: {
      InspectionBatchModel: { ConstructionArea: 3, SituationDescription: '已看' },
      InspectionBatchImgList: [{ FileUrl: 'a.jpg' }, { FileUrl: 'hers.jpg' }],
    },
  })
})

it('classes that colleagues have completed since the page was opened count when the user submits and finishes', async () => {
  const batch = { InspectionBatchID: 'b', IsOpenScore: true, ConstructionArea: 3, ImageList: [] }
  const [mine, hers] = ['mine', 'hers'].map((InspectionTemplateChildID) => ({
    InspectionTemplateChildID,
    IsMustCheck: true,
    ScoringType: 1,
  })) as never[]
  const page = {
    ...useInspectionClasses('b'),
    currentBatch: ref(batch),
    currentClass: ref(mine),
    classes: ref([mine, hers]),
  }
  page.begin([mine!, hers!])
  await page.build(mine!)
  const act = ((task) => task(() => undefined)) as TaskRunner
  const scope = effectScope()
  const { submit } = scope.run(() =>
    useInspectionClassSubmission(page as unknown as InspectionPage, act, () => Promise.resolve(true)),
  )!
  const { finish } = scope.run(() => useInspectionBatchOverview(page as unknown as InspectionPage, act))!

  service.InspectionBatchGetInspectionBatchChildInfo.mockResolvedValue({
    InspectionBatchDetailList: [{ InspectionCheckItemID: 'wall of mine', IsQualified: true }],
  })
  service.InspectionBatchComplete.mockResolvedValue({ Status: INSPECTION_CLASS_STATUS.SUBMITTED })
  await submit()
  expect(service.InspectionBatchComplete).toHaveBeenCalledOnce()

  service.InspectionBatchGetInspectionBatchChildInfo.mockResolvedValue({
    InspectionBatchChildList: [{ InspectionTemplateChildID: 'hers', Status: INSPECTION_CLASS_STATUS.SUBMITTED }],
  })
  // The colleague has also closed the batch, which removes it from the phone.
  service.readStoredInspectionBatch.mockResolvedValue(undefined)
  service.InspectionBatchInspectionBatchComplete.mockResolvedValue({ InspectionBatchModel: {} })
  await finish()
  expect(service.InspectionBatchInspectionBatchComplete).toHaveBeenCalledOnce()
})
