import { AxiosError } from 'axios'
import { expect, it, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { EventUtil } from '@/app/events'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { addStoredBatch } from '@/services/specialInspection'
import type { Act } from './acting'
import type { Inspection } from './inspection'
import type { OpenBatch } from './openBatch'
import { useOverview } from './overview'

it('there is work to lose from the first entry until the server has it', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const answer = { InspectionBatchID: '1', ConstructionArea: 3.2, SituationDescription: '已复查' }
  http.defaults.adapter = (config) => Promise.resolve({
    data: JSON.stringify({ State: 1, PostContent: { InspectionBatchModel: answer } }), status: 200, statusText: '', headers: {}, config,
  })

  const currentBatch = ref<OpenBatch | null>(null)
  const page = { currentBatch, classes: ref([]), comprehensiveGroup: {} } as unknown as Inspection
  const { hasWork, save } = useOverview(page, ((task) => task(() => undefined)) as Act)
  expect(hasWork()).toBe(false)
  const batch = reactive({
    InspectionBatchID: '1', IsOpenScore: true, ConstructionArea: 3, SituationDescription: null, ImageList: [{ FileUrl: 'a.jpg' }],
  } as unknown as OpenBatch)
  await addStoredBatch(batch)
  currentBatch.value = batch
  expect(hasWork()).toBe(false)

  const changes: [Partial<OpenBatch>, boolean][] = [
    [{ SituationDescription: '已复查' }, true], [{ SituationDescription: '' }, false], [{ ConstructionArea: '3.2' }, true],
    [{ ConstructionArea: '3' }, false], [{ ImageList: [] }, true], [{ ImageList: [{ FileUrl: 'a.jpg' }, { source: 'b.jpg' }] }, true],
    [{ ImageList: [{ FileUrl: 'a.jpg' }], SituationDescription: '已复查', ConstructionArea: '3.2' }, true],
  ]
  for (const [change, isWork] of changes) {
    Object.assign(batch, change)
    expect([change, hasWork()]).toEqual([change, isWork])
  }
  await save()
  expect(hasWork()).toBe(false)
})

it('a batch whose answer got lost has nothing left to lose, once it is read as the server has it', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'b.jpg', FileName: 'b', FileType: '.jpg' }])
  http.defaults.adapter = (config) => Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK, config))
  const currentBatch = ref<OpenBatch | null>(null)
  const page = { currentBatch, classes: ref([]), comprehensiveGroup: {} } as unknown as Inspection
  const { hasWork, finish } = useOverview(page, ((task) => task(() => undefined).catch(() => undefined)) as Act)
  const batch = { InspectionBatchID: '1', ImageList: [{ FileUrl: 'a.jpg' }] } as unknown as OpenBatch
  currentBatch.value = { ...batch, ImageList: [...batch.ImageList, { source: 'b.jpg' }] }
  await finish()
  expect(hasWork()).toBe(true)
  currentBatch.value = { ...batch, ImageList: [{ FileUrl: 'a.jpg' }, { FileUrl: 'b.jpg' }] }
  expect(hasWork()).toBe(false)
})
