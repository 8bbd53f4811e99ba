/*
 * Runs forgetLeftProjects on an in-memory database with three projects: `kept` is passed in,
 * `chosen` is only stored on the phone, and `left` is neither. Base data and download times of the
 * first two must survive.
 */
import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { lastDownloadsOf, noteDownloadsOf } from './lastDownloads'
import { forgetLeftProjects } from './leftProjects'

it('the base data of a left project goes, and comes back whole; the user\'s own work there stays', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const projects = ['kept', 'chosen', 'left'].map((ProID) => ({ ProID, OrgID: `${ProID} staff`, ProName: '' }))
  // Texts of digits are stored in forms of their own.
  const rooms = [...projects.map(({ ProID }) => ProID), '7', '007'].map((ProjectID) => ({ ProjectID }))
  const rows: Record<string, object[]> = {
    t_projects: [projects[1]!], t_room: rooms, t_segment: projects, t_personnel_company: projects, t_local_check: projects,
  }
  for (const [table, list] of Object.entries(rows)) await DBUtils.sql.create(table, Object.keys(list[0]!), list)
  noteDownloadsOf('RoomList', ['kept', 'chosen', 'left'], Date.now())

  // Both ids must match their stored rooms: owners bound in another form than the rows would fall
  // under NOT IN and lose them.
  const digits = ['7', '007'].map((ProID) => ({ ProID, OrgID: '', ProName: '' }))
  await forgetLeftProjects([projects[0]!, ...digits])

  const sizes = await Promise.all(Object.keys(rows).map(async (table) => (await DBUtils.sql.select(table)).length))
  // Of five rooms only that of `left` goes, so 4 remain; t_local_check isn't base data and keeps
  // 3.
  expect(sizes).toEqual([1, 4, 2, 2, 3])
  const times = [...lastDownloadsOf('RoomList', ['kept', 'chosen', 'left']).values()]
  expect(times.map((time) => time === null)).toEqual([false, false, true])
})
