import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { dropChanges, readDraft, removeDraft, saveChanges, saveDraft } from './draft'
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
  await saveChanges(draft(row('a', '停')))
  expect(await readDraft('task')).toMatchObject({ data: undefined, saveLocalTime: 'key' })
  await saveDraft(draft(row('a', '停工'), row('b', '')))
  await saveChanges(draft(row('b', '缺')))
  await saveChanges(draft(row('b', '缺料')))
  await saveChanges({ ...draft(row('b', '另一任务')), InfoGetTaskID: 'other' })
  const { data, changes } = await readDraft('task')
  expect([texts(data), texts(changes)]).toEqual([
    ['停工', ''],
    ['停', '缺料'],
  ])

  await dropChanges('task')
  expect(await readDraft('task')).toMatchObject({ data: [{}, {}], changes: [] })
  await removeDraft('task')
  expect(await readDraft('task')).toEqual({ data: undefined, changes: [], saveLocalTime: undefined })
  expect((await readDraft('other')).changes).toHaveLength(1)
})
