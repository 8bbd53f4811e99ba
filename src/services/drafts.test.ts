import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { DBUtils } from '@/db'
import { memoryDatabase, type MemoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { noteGroupOfUnsentWork } from '@/sync/otherGroups'
import { countDrafts, deleteDrafts, readDrafts, whyDraftCannotOpen } from './drafts'

let database: MemoryDatabase

beforeEach(async () => {
  database = await memoryDatabase()
  Object.assign(shell, { database })
  await DBUtils.openDatabase('zelmora', '')
  const save = (table: string, rows: object[], key = 'saveLocalTime') => DBUtils.saveRecords(table, key, rows)
  await save('t_local_check', [
    { saveLocalTime: 1, ProblemType: 1, CheckBatchID: null },
    { saveLocalTime: 2, ProblemType: 2, CheckBatchID: 'batch' },
  ])
  await save('t_local_acceptance', [
    { saveLocalTime: 1, IsPass: null },
    { saveLocalTime: 2, IsPass: false },
  ])
  await save('t_local_Progress', [
    { saveLocalTime: 1, missionStatus: 0 },
    { saveLocalTime: 2, missionStatus: 200 },
  ])
  await save('t_local_material', [{ MaterialAcceptanceID: 'a' }, { MaterialAcceptanceID: 'b' }], 'MaterialAcceptanceID')
  await save('t_local_quantity', [{ saveLocalTime: 1, missionStatus: 200 }])
})

const keys = async (...asked: Parameters<typeof readDrafts>) =>
  (await readDrafts(...asked)).map(({ row }) => row.saveLocalTime ?? row.MaterialAcceptanceID)

it('lists and counts the same drafts, without decisions and progress reports that wait for the network', async () => {
  expect(await keys()).toEqual([1, 2, 1, 1, 'a', 'b', 1])
  expect(await countDrafts()).toBe(7)
})

it.each([
  [{ ProblemType: '1' }, [1]],
  [{ CheckBatchID: 'batch' }, [2]],
  [{ Nonsense: '' }, []],
  [{ constructor: 'x' }, []],
  [{ '1=1 OR ProblemType': '1' }, []],
])('finds the drafts of problems that have the values %o', async (asked: Record<string, string>, expected) => {
  expect(await keys('getProblemDraft', asked)).toEqual(expected)
})

it('deletes drafts from several tables, or none of them when one table fails', async () => {
  const drafts = await readDrafts()
  const chosen = drafts.filter(({ row }) => row.saveLocalTime === 2 || row.MaterialAcceptanceID === 'a')
  await database.run([
    {
      sql: `CREATE TRIGGER keep BEFORE DELETE ON t_local_material BEGIN SELECT RAISE(ABORT, 'kept'); END`,
    },
  ])
  await expect(deleteDrafts(chosen)).rejects.toThrow('kept')
  expect(await countDrafts()).toBe(7)
  await database.run([{ sql: 'DROP TRIGGER keep' }])
  await deleteDrafts(chosen)
  expect(await keys()).toEqual([1, 1, 1, 'b', 1])
})

it('a draft made for one group opens only while its user is signed in for that group', async () => {
  const signIn = (TopOrgID: string) => memoryPhone.storage.set('UserInfo', JSON.stringify({ OrgModel: { TopOrgID } }))
  const [draft] = await readDrafts('getProblemDraft')
  signIn('a')
  await noteGroupOfUnsentWork(['t_local_check'])
  signIn('b')
  expect(whyDraftCannotOpen(draft!)).toContain('属于您的另一家公司')
  signIn('a')
  expect(whyDraftCannotOpen(draft!)).toBeFalsy()
})
