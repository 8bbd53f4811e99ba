import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { deleteChangedUnits, readFillDraft, deleteFillDraft, saveChangedUnits, saveFillDraft } from './draft'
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
  await saveChangedUnits(draft(row('a', '停')))
  expect(await readFillDraft('task')).toMatchObject({ data: undefined, saveLocalTime: 'key' })
  await saveFillDraft(draft(row('a', '停工'), row('b', '')))
  await saveChangedUnits(draft(row('b', '缺')))
  await saveChangedUnits(draft(row('b', '缺料')))
  await saveChangedUnits({ ...draft(row('b', '另一任务')), InfoGetTaskID: 'other' })
  const { data, changes } = await readFillDraft('task')
  expect([texts(data), texts(changes)]).toEqual([
    ['停工', ''],
    ['停', '缺料'],
  ])

  await deleteChangedUnits('task')
  expect(await readFillDraft('task')).toMatchObject({ data: [{}, {}], changes: [] })
  await deleteFillDraft('task')
  expect(await readFillDraft('task')).toEqual({ data: undefined, changes: [], saveLocalTime: undefined })
  expect((await readFillDraft('other')).changes).toHaveLength(1)
})
