/*
 * Runs one batch through four attempts to finish it, with an in-memory database and phone and a
 * mocked request function. The first two attempts stop at the checks before anything is sent, the
 * third fails while sending, and the fourth succeeds. The steps share the batch, the class states
 * and the mock, so their order matters: each attempt starts from what the one before left behind.
 * The assertions look at toasts, sent requests, unsaved work and finally the stored batch.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { DBUtils } from '@/db'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import {
  storeInspectionBatch,
  INSPECTION_BATCH_STATUS,
  INSPECTION_CLASS_STATUS,
  readStoredInspectionBatch,
  type StoredInspectionBatch,
} from '@/services/specialInspection'
import type { TaskRunner } from './acting'
import type { InspectionPage } from './inspection'
import { readEditedInspectionBatch } from './openBatch'
import { useInspectionBatchOverview } from './overview'

/**
 * Hoisted because vitest moves the mock factories above the imports, where an ordinary constant
 * would not be initialised yet.
 */
const post = vi.hoisted(() => vi.fn<(action: string, request: { PostContent: object }) => Promise<object>>())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('@/components/photoUpload', async (original) => ({
  ...(await original<object>()),
  // The address is derived from the source, so 'new.jpg' becomes 'sent new.jpg' and can be
  // recognised in the request and in the database.
  uploadPhotos: (photos: GridPhoto[]) => Promise.resolve(photos.map(({ source }) => ({ Address: `sent ${source}` }))),
}))

it('finishing a scored batch needs all classes and its area, and after a failure sends all entries again', async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  // The server returns no changes by other users.
  http.defaults.adapter = (config) => {
    const data = new Blob(['{"State":1,"PostContent":[]}'])
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  const model = {
    InspectionBatchID: 'b',
    InspectionTemplateID: 't',
    IsOpenScore: true,
    Status: INSPECTION_BATCH_STATUS.OPEN,
  }
  await storeInspectionBatch({ ...model, ConstructionArea: 0, pics: ['old.jpg'] } as StoredInspectionBatch)
  const currentBatch = ref(await readEditedInspectionBatch('b', true))
  const comprehensiveGroup = { walls: { Status: INSPECTION_CLASS_STATUS.OPEN as number } }
  const page = {
    currentBatch,
    classes: ref([{ InspectionTemplateChildID: 'walls' }]),
    comprehensiveGroup,
    // Changes no state, so reading the classes again in the first attempt still finds 'walls'
    // open.
    loadStates: () => Promise.resolve(),
    followOthers: vi.fn(),
  }
  // Passes a failure to the failed callback and then resolves, so awaiting finish() doesn't throw
  // in the third attempt.
  const act = ((task, options) => task(() => undefined).catch(options?.failed)) as TaskRunner
  // The scope owns the composable's watcher, as there is no component here.
  const { finish, hasWork, busy } = effectScope().run(() =>
    useInspectionBatchOverview(page as unknown as InspectionPage, act),
  )!

  await finish()
  comprehensiveGroup.walls.Status = INSPECTION_CLASS_STATUS.SUBMITTED
  await finish()
  expect([memoryPhone.toasts, post.mock.calls]).toEqual([['分类未全部提交', '请填入标段建筑面积'], []])

  const said = { ConstructionArea: '3.2', FractionalFloating: '-0.5', SituationDescription: '已看' }
  Object.assign(currentBatch.value, said)
  currentBatch.value.ImageList.push({ source: 'new.jpg' })
  // Reads busy when the request is made, so the error text records that it was true during
  // sending.
  post.mockImplementationOnce(() => Promise.reject(new Error(`cut, resting: ${busy.value}`)))
  await finish()
  expect(page.followOthers).toHaveBeenCalledWith(new Error('cut, resting: true'))
  expect([busy.value, hasWork()]).toEqual([false, true])

  post.mockResolvedValue({
    PostContent: { InspectionBatchModel: { ...model, ...said, Status: INSPECTION_BATCH_STATUS.FINISHED } },
  })
  await finish()
  // The index becomes Number: 'old.jpg' gets 0 and 'sent new.jpg' gets 1.
  const InspectionBatchImgList = ['old.jpg', 'sent new.jpg'].map((FileUrl, Number) => ({ FileUrl, Number }))
  expect(post.mock.lastCall).toMatchObject([
    'InspectionBatchInspectionBatchComplete',
    { PostContent: { InspectionBatchModel: { InspectionBatchID: 'b', ...said }, InspectionBatchImgList } },
  ])
  expect(hasWork()).toBe(false)
  expect(await readStoredInspectionBatch('b')).toMatchObject({
    Status: INSPECTION_BATCH_STATUS.FINISHED,
    pics: ['old.jpg', 'sent new.jpg'],
  })
})
