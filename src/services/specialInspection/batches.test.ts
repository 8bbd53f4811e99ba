import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http, installRequestLayer } from '@/app/request'
import { DBUtils } from '@/db'
import {
  storeInspectionBatch,
  readInspectionTemplateClasses,
  readCheckItemsOfClass,
  type CheckItemNode,
  GetInspectionBatch,
  createItemRegistration,
  scoreMeasurement,
  createMeasureRegistration,
  type StoredInspectionBatch,
  readStoredInspectionBatch,
  readStoredInspectionBatches,
  updateStoredInspectionBatch,
} from '.'

let answer: unknown[]
let asked: unknown[]

installRequestLayer({ returnToLogin: () => Promise.resolve() })

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  asked = []
  http.defaults.adapter = (config) => {
    asked.push((JSON.parse(config.data as string) as { PostContent: unknown }).PostContent)
    const text = JSON.stringify({ State: 1, PostContent: answer })
    const data = config.responseType === 'blob' ? new Blob([text]) : text
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
})

const batch = (InspectionBatchID: string, fields: Partial<StoredInspectionBatch> = {}) =>
  ({
    InspectionBatchID,
    ProID: 'here',
    IsOpenScore: false,
    IsSafetyInspection: 0,
    CreateTime: `2026/12/0${InspectionBatchID} 08:00:00`,
    ...fields,
  }) as StoredInspectionBatch
const detail = (InspectionBatchDetailID: string, Deduction = 0) => ({
  InspectionBatchDetailModel: { InspectionBatchDetailID, Deduction },
})
const synchronise = () => GetInspectionBatch({ ProjectGuidList: ['InspectionBatchID'] })
const listed = async () => (await readStoredInspectionBatches('here')).map(({ InspectionBatchID }) => InspectionBatchID)

it('the classes and items of a template that is new to the phone are downloaded once', async () => {
  const row = { InspectionTemplateID: 't', InspectionTemplateChildID: 'c', InspectionCheckItemID: 'i', Number: 1 }
  answer = [row]
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const read = () => readInspectionTemplateClasses({ InspectionTemplateID: 't' })
  expect([await read(), await read(), await readCheckItemsOfClass('c'), asked.length]).toMatchObject([
    [row],
    [row],
    [row],
    2,
  ])
})

it('a synchronisation stores new batches with their results, and deletes closed ones', async () => {
  await storeInspectionBatch(batch('1', { pics: [] }))
  answer = [
    { InspectionBatchModel: batch('1', { IsClosed: true }), InspectionBatchDetailList: [detail('closed')] },
    { InspectionBatchModel: batch('2'), InspectionBatchDetailList: [detail('a', 1), detail('a', 2)] },
    { InspectionBatchModel: batch('3'), InspectionBatchImgList: [{ FileUrl: 'x.jpg' }, { FileUrl: 'y.jpg' }] },
  ]
  expect(await synchronise()).toEqual([])
  expect(await listed()).toEqual(['3', '2'])
  expect([(await readStoredInspectionBatch('2'))!.pics, (await readStoredInspectionBatch('3'))!.pics]).toEqual([
    [],
    ['x.jpg', 'y.jpg'],
  ])
  expect(
    (await DBUtils.sql.select<{ InspectionBatchDetailID: string }>('t_inspection_record')).map(
      ({ InspectionBatchDetailID }) => InspectionBatchDetailID,
    ),
  ).toEqual(['a'])
  answer = []
  await synchronise()
  expect(asked).toEqual([
    { ProjectGuidList: ['InspectionBatchID'], LastUpdateTime: null },
    {
      ProjectGuidList: ['InspectionBatchID'],
      LastUpdateTime: expect.stringMatching(/^\d{4}\/\d\d\/\d\d \d\d:\d\d:\d\d$/) as string,
    },
  ])
})

it('the list holds ordinary batches of the project without scores, newest first, also those without flags', async () => {
  for (const each of [
    batch('1'),
    batch('6', { CreateTime: undefined }),
    batch('4', { CreateTime: '2026-12-24 08:00:00' }),
    batch('2', { IsOpenScore: true }),
    batch('3', { IsSafetyInspection: 1 }),
    batch('5', { ProID: 'elsewhere' }),
    { InspectionBatchID: '7', ProID: 'here', CreateTime: '2026-12-25 08:00:00' } as StoredInspectionBatch,
  ])
    await storeInspectionBatch(each)
  expect(await listed()).toEqual(['7', '4', '1', '6'])
})

it('updating a stored batch changes only the given fields, also those without a column so far', async () => {
  await storeInspectionBatch(batch('1', { InspectionBatchName: '旧' }))
  await updateStoredInspectionBatch('1', { InspectionBatchName: '新', ContractRangeName: '一标段' })
  expect(await readStoredInspectionBatch('1')).toMatchObject({
    InspectionBatchName: '新',
    ContractRangeName: '一标段',
    ProID: 'here',
  })
})

it('the results of items and measurements are sent with the agreed fields in the agreed order', () => {
  const part = { InspectionBatchID: 'b', InspectionTemplateID: 't', InspectionTemplateChildID: 'c' }
  const obj = { InspectionCheckItemID: 'i', ParentID: 'p', TopID: 'top', Level: 2, Score: 10 }
  const item = { obj } as CheckItemNode
  expect(JSON.stringify(createItemRegistration(part, item, false, 3))).toBe(
    '{"InspectionBatchDetailID":null,"InspectionBatchID":"b","InspectionTemplateID":"t","InspectionTemplateChildID":"c",' +
      '"InspectionCheckItemID":"i","Deduction":3,"IsQualified":false,"InspectionCheckItemParentID":"p",' +
      '"InspectionCheckItemTopID":"top","InspectionCheckItemLevel":2}',
  )
  expect(createMeasureRegistration(part, item, scoreMeasurement(20, 3, 10), ['x.jpg'])).toMatchObject({
    InspectionBatchMeasureDetailModel: {
      Total: 20,
      Burst: 3,
      Score: '8.50',
      CheckItemScore: 10,
      InspectionCheckItemParentID: 'p',
      InspectionCheckItemTopID: 'top',
    },
    InspectionBatchMeasureImgList: [{ FileUrl: 'x.jpg', Number: 0 }],
  })
})
