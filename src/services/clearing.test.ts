/*
 * Checks what each way of clearing removes and keeps, in which order it does so, and what it
 * reports after a failure. Every test starts with five tables of two rows each, five storage keys
 * and a mock in place of the removal of folders. The tests then compare the remaining tables and
 * keys and the recorded calls. Some replace `database.run` to imitate a full phone or a failing
 * statement.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase, type MemoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { runSynchronisationAlone } from '@/sync/turn'
import { saveCollectionDraft } from './informationCollection/draft'
import { clearAllCache, clearDataOfPreviousGroup, countUnsentWork } from './clearing'

const remove = vi.fn<typeof shell.files.remove>()
let database: MemoryDatabase

beforeEach(async () => {
  memoryPhone.reset()
  database = await memoryDatabase()
  Object.assign(shell, { database, files: { ...shell.files, remove } })
  remove.mockReset().mockResolvedValue()
  await DBUtils.openDatabase('zelmora', '')
  // 't_local_of_a_new_area' stands for a table that no list in the code names, so it shows that
  // tables are found by reading the database. The rows with `missionStatus` 0 and 200 tell loose
  // points from those of a queued measurement.
  for (const table of ['t_floor', 't_local_of_a_new_area', 't_local_points_detail', 't_photos', 't_debug_log']) {
    await DBUtils.sql.create(table, ['missionStatus'], [{ missionStatus: 0 }, { missionStatus: 200 }])
  }
  // 'OF_A_NEW_AREA' is likewise named in no list: it stays when keys to remove are listed, and
  // goes when only keys to keep are.
  for (const key of ['_last_get_time', 'NowProject', 'UserToken', 'LATELY_PROBLEM_DATA', 'OF_A_NEW_AREA']) {
    shell.storage.set(key, '"value"')
  }
})

async function tables() {
  const [result] = await database.run([{ sql: 'SELECT name FROM sqlite_master ORDER BY name' }])
  return result!.rows.map(({ name }) => name)
}

/**
 * Also checks that the callback runs exactly once, then returns its status: 0 for success, 100 for
 * a failure.
 */
async function clear(photos?: boolean) {
  const callback = vi.fn()
  await clearAllCache(callback, photos)
  expect(callback).toHaveBeenCalledOnce()
  return (callback.mock.calls[0] as [{ status: number }])[0].status
}

describe('clearing', () => {
  it('by the user keeps the album, the points on drawings, the error log and the login', async () => {
    expect(await clear()).toBe(0)
    expect(await tables()).toEqual(['t_debug_log', 't_local_points_detail', 't_photos'])
    expect(shell.storage.keys()).toEqual(['UserToken', 'OF_A_NEW_AREA'])
    // The second argument names what stays inside the folder: here the album, and nothing when
    // another user signs in.
    expect(remove.mock.calls).toEqual([['_downloads'], ['_doc', ['_doc/photos']]])
  })

  it('for another user removes all data of the previous one', async () => {
    for (const key of ['SESSION_0', 'selectPeopleArr']) shell.session.set(key, '"value"')
    memoryPhone.notifications = [{} as never]
    expect(await clear(true)).toBe(0)
    expect(await tables()).toEqual(['t_debug_log'])
    expect(shell.storage.keys()).toEqual(['UserToken'])
    // 'SESSION_0' stays because it is one of the values of `SESSION_KEY`; other session values
    // belong to the previous user.
    expect([shell.session.keys(), memoryPhone.notifications]).toEqual([['SESSION_0'], []])
    expect(remove.mock.calls).toEqual([['_downloads'], ['_doc', []]])
  })

  it("for another group of the same user keeps his work and removes the earlier group's data", async () => {
    shell.storage.set('cacheAnswer', '"value"')
    shell.push.notify({ title: '您有新的整改问题', content: '', payload: '' })
    await clearDataOfPreviousGroup()
    expect(memoryPhone.notifications).toEqual([])
    // Only 't_floor' goes: the prefix 't_local_' protects unsent work, and the list of lasting
    // tables protects the photos.
    expect(await tables()).toEqual(['t_debug_log', 't_local_of_a_new_area', 't_local_points_detail', 't_photos'])
    expect(shell.storage.keys()).toEqual(['UserToken', 'OF_A_NEW_AREA', 'cacheAnswer'])
    expect(remove).not.toHaveBeenCalled()
  })

  it('does not count the draft of a form that was only opened as unsent work', async () => {
    // The prepared tables already count as unsent work, so only the difference shows what the two
    // drafts add.
    const before = await countUnsentWork()
    for (const [InfoGetTaskID, saveLocalTime] of [
      ['seen', ''],
      ['begun', '1766600000000'],
    ] as const) {
      await saveCollectionDraft({ InfoGetTaskID, saveLocalTime, data: [] })
    }
    expect((await countUnsentWork()) - before).toBe(1)
  })

  it('waits for a running synchronisation, which would restore the removed data', async () => {
    let clearing = Promise.resolve(-1)
    await runSynchronisationAlone(async () => {
      // Not awaited here: the clearing waits for this synchronisation to end, so awaiting it
      // inside would block both for good.
      clearing = clear()
      // Several awaited steps give a clearing that didn't wait the chance to run in between;
      // 't_third' would then be left over.
      for (const table of ['t_first', 't_second', 't_third']) await DBUtils.sql.create(table, ['ID'], [{ ID: 1 }])
    })
    expect(await clearing).toBe(0)
    expect(await tables()).not.toContain('t_third')
  })

  it('removes nothing when the user cancels it during a synchronisation', async () => {
    const before = await tables()
    const [callback, onBegin, leaving] = [vi.fn(), vi.fn(), new AbortController()]
    let clearing = Promise.resolve()
    await runSynchronisationAlone(() => {
      clearing = clearAllCache(callback, false, { onBegin, signal: leaving.signal })
      // The signal is read when the clearing gets its turn, so an abort after the call still
      // cancels it.
      leaving.abort()
      return Promise.resolve()
    })
    await clearing
    expect(await tables()).toEqual(before)
    expect([callback, onBegin].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
  })

  it('reports a folder that can not be removed, after removing tables and download times', async () => {
    // Only the first removal fails, that of '_downloads', which comes after the tables and keys
    // have been cleared.
    remove.mockRejectedValueOnce(new Error('busy'))
    expect(await clear()).toBe(100)
    expect(await tables()).not.toContain('t_floor')
    expect(shell.storage.get('_last_get_time')).toBeNull()
  })

  it('drops tables on a full phone once deleted files have made room', async () => {
    const { run } = database
    // Refuses to drop tables until a folder has been removed. The first attempt therefore fails;
    // the clearing then deletes '_downloads' and drops the tables one by one, without a pause
    // before this first retry.
    vi.spyOn(database, 'run').mockImplementation((statements, options) =>
      statements[0]?.sql.startsWith('DROP') && !remove.mock.calls.length
        ? Promise.reject(Object.assign(new Error(), { name: 'QuotaExceededError' }))
        : run.call(database, statements, options),
    )
    expect(await clear()).toBe(0)
    expect(await tables()).not.toContain('t_floor')
  })

  it("keeps all tables when one can't be dropped, but removes the download times", async () => {
    const before = await tables()
    const { run } = database
    vi.spyOn(database, 'run').mockImplementation((statements, options) => {
      // Adds a statement that fails, as it drops a missing table without IF EXISTS. The tables
      // before it in the same batch must then survive, too.
      const last = statements.at(-1)!.sql.startsWith('DROP') ? [{ sql: 'DROP TABLE t_missing' }] : []
      return run.call(database, [...statements, ...last], options)
    })
    expect(await clear()).toBe(100)
    expect(await tables()).toEqual(before)
    expect(shell.storage.get('_last_get_time')).toBeNull()
    // The other keys are removed only after the tables, so this one is still there. The error
    // isn't about full storage, so no files are deleted to make room.
    expect(shell.storage.get('NowProject')).toBe('"value"')
    expect(remove).not.toHaveBeenCalled()
  })
})

describe('unsent work', () => {
  it('counts drafts and queued records, but not the points of a queued measurement', async () => {
    // Two rows of 't_local_of_a_new_area' and the one point with `missionStatus` 0 make 3. With
    // `false` the table of points is spared by the clearing and not counted, which leaves 2.
    expect(await countUnsentWork()).toBe(3)
    expect(await countUnsentWork(false)).toBe(2)
  })

  it("throws when the tables can't be read, instead of counting nothing", async () => {
    // A count of 0 would wrongly tell the caller that a clearing loses nothing, so the error has
    // to reach him.
    vi.spyOn(database, 'run').mockRejectedValueOnce(new Error('disk I/O'))
    await expect(countUnsentWork()).rejects.toThrow('disk I/O')
  })
})
