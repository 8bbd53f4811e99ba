import { shell } from '@shell'
import { expect, it } from 'vitest'
import { DBUtils } from '@/db'
import { storage } from '@/native/stores'
import { currentProject, keepCurrentProject, type Project } from '@/services/projects'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { makeStoredIdsSmall } from './storedIds'

const SMALL = 'ab12cd34-00ef-4a1b-9c8d-0123456789ab'
const CAPITAL = SMALL.toUpperCase()

it('what a phone stored with capitals is found by the ids of now', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const address = `UploadFiles/${CAPITAL}.jpg`
  const batch = (CheckBatchID: string, IsClosed: unknown) => ({
    CheckBatchID,
    IsClosed,
    CheckAccountStr: `${CAPITAL},${SMALL}`,
  })
  await DBUtils.saveRecords('t_check_batch', 'CheckBatchID', [batch(CAPITAL, false), batch('a', 1), batch('b', '1')])
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', {
    saveLocalTime: 'A',
    BuildingID: CAPITAL,
    Description: `见 ${CAPITAL}`,
    pics: [address],
    people: [{ id: CAPITAL }],
  })
  const joined = (id: string) => `${id} ${id},,${id},`
  await DBUtils.saveRecords('t_local_unit', 'key', { key: joined(CAPITAL) })
  storage('studied', { [joined(CAPITAL)]: 1 })
  keepCurrentProject({ ProID: CAPITAL, ProName: '一期' } as Project)
  storage('UserInfo', { ID: CAPITAL })
  storage('UserToken', CAPITAL)

  await makeStoredIdsSmall()

  expect(await DBUtils.sql.select('t_check_batch')).toEqual([
    { CheckBatchID: SMALL, IsClosed: false, CheckAccountStr: `${SMALL},${SMALL}` },
  ])
  expect(await DBUtils.sql.select('t_local_check')).toEqual([
    {
      saveLocalTime: 'A',
      BuildingID: SMALL,
      Description: `见 ${CAPITAL}`,
      pics: [address],
      people: [{ id: SMALL }],
    },
  ])
  expect([await DBUtils.sql.select('t_local_unit'), storage('studied')]).toEqual([
    [{ key: joined(SMALL) }],
    { [joined(SMALL)]: 1 },
  ])
  expect([currentProject()?.ProID, storage('UserInfo'), storage('UserToken')]).toEqual([SMALL, { ID: SMALL }, CAPITAL])
})
