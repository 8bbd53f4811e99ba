import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import {
  deleteChangedCollectionUnits,
  readCollectionDraft,
  deleteCollectionDraft,
  saveChangedCollectionUnits,
  saveCollectionDraft,
} from './draft'
import type { FillRow } from './records'

const row = (ProjectID: string, Explanation: string) =>
  ({ InfoGetFillModel: { ProjectID, Explanation, IsFill: 0 }, InfoGetFillDetailsList: [] }) as unknown as FillRow
const draft = (...data: FillRow[]) => ({ InfoGetTaskID: 'task', saveLocalTime: 'key', data })
const texts = (rows?: readonly FillRow[]) => rows?.map(({ InfoGetFillModel }) => InfoGetFillModel.Explanation)

beforeEach(async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
})

it('changed units are stored beside the draft, and deleting them keeps the draft', async () => {
  await saveChangedCollectionUnits(draft(row('a', '停')))
  expect(await readCollectionDraft('task')).toMatchObject({ data: undefined, saveLocalTime: 'key' })
  await saveCollectionDraft(draft(row('a', '停工'), row('b', '')))
  await saveChangedCollectionUnits(draft(row('b', '缺')))
  await saveChangedCollectionUnits(draft(row('b', '缺料')))
  await saveChangedCollectionUnits({ ...draft(row('b', '另一任务')), InfoGetTaskID: 'other' })
  const { data, changes } = await readCollectionDraft('task')
  expect([texts(data), texts(changes)]).toEqual([
    ['停工', ''],
    ['停', '缺料'],
  ])

  await deleteChangedCollectionUnits('task')
  expect(await readCollectionDraft('task')).toMatchObject({ data: [{}, {}], changes: [] })
  await deleteCollectionDraft('task')
  expect(await readCollectionDraft('task')).toEqual({ data: undefined, changes: [], saveLocalTime: undefined })
  expect((await readCollectionDraft('other')).changes).toHaveLength(1)
})
