/*
 * Checks how changes are downloaded, cut into slices and stored, with a fake clock, a database in
 * memory and a fake server. A test chooses the rows through `answer`, may set `ahead` or
 * `arriving`, and runs a download; `asked` then holds the contents sent, and `stored` the times
 * kept for the next download. Such a time may be saved only when the rows are stored, since the
 * next download asks just for later changes. Further tests cover progress, timeouts, slices and
 * the replacement of tables.
 */
import { AxiosError, type AxiosProgressEvent, type InternalAxiosRequestConfig } from 'axios'
import { shell } from '@shell'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { http, installRequestLayer, type RequestObject } from '@/app/request'
import { DBUtils } from '@/db'
import { SynchronizeAccountList } from '@/services/baseData'
import { noteAcceptedRecordChanges } from './changedHere'
import { groupOwnersByLastDownload, type ChangesDownload, commonPost, downloadChanges } from './download'
import { failureReasonText, NETWORK_BROKEN_TEXT } from './reason'
import { type RowSlices, parseResponseInSlices } from './slices'
import { replaceTableRows, createChangedRowsWriter } from './store'

const NOW = new Date('2026-03-02T12:00:00')
const DAY = 86_400_000

let asked: unknown[]
/**
 * `null` breaks the connection, a string is sent as the raw body, and other values become
 * `PostContent`.
 */
let answer: (content: never) => unknown
/** In ms: how far the server's clock is ahead of the phone's. */
let ahead = 0
/** The progress events of the next requests, one for each. */
let arriving: { loaded: number; total?: number }[] = []

http.defaults.adapter = (config: InternalAxiosRequestConfig) => {
  const { PostContent } = JSON.parse(config.data as string) as RequestObject
  asked.push(PostContent)
  const part = arriving.shift()
  if (part) config.onDownloadProgress?.(part as AxiosProgressEvent)
  const rows = answer(PostContent as never)
  if (rows === null) return Promise.reject(new AxiosError('cut', AxiosError.ERR_NETWORK, config))
  // Computed after `answer` has run: an `answer` that moves the phone's clock must change `ahead`
  // by the opposite to hold the server's time still.
  const headers = { date: new Date(Date.now() + ahead).toUTCString() }
  const data = new Blob([typeof rows === 'string' ? rows : JSON.stringify({ State: 1, PostContent: rows })])
  return Promise.resolve({ data, status: 200, statusText: '', headers, config })
}

const stored = (key = '_last_get_time') => JSON.parse(memoryPhone.storage.get(key) ?? 'null') as unknown
const buildings: ChangesDownload<object, object> = {
  content: { ProjectGuidList: ['A', 'B'] },
  action: 'SynchronizeBuildingList',
  group: 'BuildingList',
  store: createChangedRowsWriter('t_building', 'BuildingID'),
}

beforeEach(async () => {
  // Only the date and the clock for durations are faked. Timers stay real, so code that waits for
  // them goes on by itself.
  vi.useFakeTimers({ now: NOW, toFake: ['Date', 'performance'] })
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  asked = []
  ahead = 0
  answer = () => []
})

describe('the time of the last download', () => {
  it("is the server's time of the request, minus an overlap; the next download asks for changes since then", async () => {
    ahead = 3_600_000
    await downloadChanges(buildings)
    // 13:00 by the server's clock, less three minutes of overlap.
    const time = '2026/03/02 12:57:00'
    expect(stored()).toEqual({ BuildingList: { A: time, B: time } })
    await downloadChanges({ ...buildings, content: { ProjectGuidList: ['B', 'C'] } })
    // C was never downloaded, so it needs a request of its own without a time, while B asks only
    // for changes.
    expect(asked).toEqual([
      { ProjectGuidList: ['A', 'B'], LastUpdateTime: null },
      { ProjectGuidList: ['C'], LastUpdateTime: null },
      { ProjectGuidList: ['B'], LastUpdateTime: time },
    ])
  })

  it.each([-600_000, 10 * 365 * DAY])(
    'is right even if the phone moves its date by %d ms during the request',
    async (change) => {
      // The header still says 12:00, and `performance` doesn't follow `setSystemTime`, so the
      // measured duration stays 0 and the result is 11:57.
      answer = () => {
        ahead = -change
        vi.setSystemTime(NOW.getTime() + change)
        return []
      }
      await downloadChanges(buildings)
      expect(stored()).toMatchObject({ BuildingList: { A: '2026/03/02 11:57:00' } })
    },
  )

  it('is sent as an earlier time by a phone in a time zone further east than the server', async () => {
    // The phone claims to be at UTC+9. The time sent is 10:57, an hour before the 11:57 that the
    // overlap alone gives.
    const zone = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-9 * 60)
    await downloadChanges(buildings)
    await downloadChanges(buildings)
    zone.mockRestore()
    expect(asked.at(-1)).toMatchObject({ LastUpdateTime: '2026/03/02 10:57:00' })
  })

  it("doesn't change when the rows can't be stored", async () => {
    answer = () => [{ BuildingID: 1 }]
    const store = () => Promise.reject(new Error('disk full'))
    // With a time saved despite the failure, the next download would leave out the building that
    // was never stored.
    await expect(downloadChanges({ ...buildings, store })).rejects.toThrow('disk full')
    expect(stored()).toBeNull()
  })

  it.each([
    ['', 1000],
    [', even if the phone sets its date back meanwhile', -3_600_000],
  ])(
    'does not change when a record was changed on the phone during the request: its row is downloaded again%s',
    async (_, passed) => {
      answer = () => {
        // Runs during the request, as if the server had accepted a change to record 1 while its
        // old row was on the way.
        noteAcceptedRecordChanges('1')
        vi.setSystemTime(NOW.getTime() + passed)
        return [{ BuildingID: '1' }, { BuildingID: '2' }]
      }
      const download = { ...buildings, idOf: (row: object) => (row as { BuildingID: string }).BuildingID }
      await downloadChanges(download)
      // Row 1 is left out as outdated and row 2 is stored. Without a saved time the second
      // download is complete again and brings row 1.
      expect([await DBUtils.sql.select('t_building'), stored()]).toEqual([[{ BuildingID: '2' }], null])
      answer = () => [{ BuildingID: '1' }]
      await downloadChanges(download)
      expect(await DBUtils.sql.select('t_building')).toHaveLength(2)
      expect(stored()).not.toBeNull()
    },
  )

  it('does not change for any project when one request fails', async () => {
    const before = { other: 'x', BuildingList: { A: '2026/03/01 00:00:00' } }
    memoryPhone.storage.set('_last_get_time', JSON.stringify(before))
    // A has a time and B has none, so they go in separate requests. Only A's fails, yet B gets no
    // time either.
    answer = ({ ProjectGuidList: [owner] }: { ProjectGuidList: string[] }) => (owner === 'A' ? null : [])
    await expect(downloadChanges(buildings)).rejects.toThrow('cut')
    expect(stored()).toEqual(before)
  })
})

// The arguments are content, action, group, name of the id list, progress and name of the time
// field. A time given by the caller goes out unchanged, an empty id list goes without the other
// fields, and `CheckBatchGuidList` is itself left out of the request.
it.each<[string, Parameters<typeof commonPost>, unknown[]]>([
  [
    "a time of the caller's own",
    [{ ids: ['A'], Since: 'x', more: 1 }, 'ReportPointList', 'g', 'ids', undefined, 'Since'],
    [{ ids: ['A'], Since: 'x', more: 1 }],
  ],
  ['no ids', [{ ProjectGuidList: [], more: 1 }, 'ReportPointList', 'g'], [{ ProjectGuidList: [] }]],
  [
    "ids that aren't sent",
    [{ CheckBatchGuidList: ['all'], more: 1 }, 'ReportPointList', 'g', 'CheckBatchGuidList'],
    [{ LastUpdateTime: null, more: 1 }],
  ],
])('commonPost with %s returns all rows in one list', async (_, args, contents) => {
  answer = () => [{ ID: 1 }, { ID: 2 }]
  const progress = vi.fn()
  args[4] = progress
  expect(await commonPost(...args)).toEqual([{ ID: 1 }, { ID: 2 }])
  expect(asked).toEqual(contents)
  expect(progress).toHaveBeenLastCalledWith(100)
})

// The percentage comes from sums: 50 + 150 of 100 + 300 bytes are 50%. In the second case 940
// bytes stand against a known total of 40, which must read 100, not 2350.
it.each([
  [
    'half of each',
    [
      { loaded: 50, total: 100 },
      { loaded: 150, total: 300 },
    ],
    50,
  ],
  // A compressed response has no total.
  ['all that is known, and more', [{ loaded: 900 }, { loaded: 40, total: 40 }], 100],
])('several responses report one progress: %s', async (_, parts, percent) => {
  // Gives A a time while B has none, so the next download needs two requests, one for each entry
  // of `parts`.
  await downloadChanges({ ...buildings, content: { ProjectGuidList: ['A'] } })
  arriving = parts
  const progress = vi.fn()
  await downloadChanges(buildings, progress)
  expect(progress.mock.calls).toEqual([[percent], [100]])
})

it('a response may take any time while data arrives, but fails after two minutes without data', async () => {
  // Fakes `setTimeout` too, which `beforeEach` leaves real.
  vi.useFakeTimers()
  const send = http.defaults.adapter
  http.defaults.adapter = ({ signal, onDownloadProgress }: InternalAxiosRequestConfig) =>
    new Promise((_, reject) => {
      signal!.addEventListener!('abort', () => reject(new AxiosError('canceled', AxiosError.ERR_CANCELED)))
      for (const minute of [1, 2, 3]) {
        setTimeout(() => onDownloadProgress?.({ loaded: minute } as AxiosProgressEvent), minute * 60_000)
      }
    })
  let failure: unknown
  void downloadChanges(buildings).catch((error: unknown) => {
    failure = error
  })
  // Data arrives last at 180 seconds, so the two quiet minutes end at 300, not at 299.
  await vi.advanceTimersByTimeAsync(299_000)
  expect(failure).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1000)
  expect(failure).toMatchObject({ code: AxiosError.ETIMEDOUT })
  // `beforeEach` doesn't set the adapter, so later tests need it put back here.
  http.defaults.adapter = send
})

it('a response that is an object of lists is returned as one row', async () => {
  answer = () => ({ Problems: [{ ID: 1 }], Pictures: [], Deleted: null })
  expect(await commonPost({}, 'ReportPointList', 'g')).toEqual([{ Problems: [{ ID: 1 }], Pictures: [], Deleted: null }])
  answer = () => ({})
  expect(await commonPost({}, 'ReportPointList', 'g')).toEqual([])
})

it('fifty projects with fifty times need five requests, each from the earliest time of its projects', () => {
  const now = NOW.getTime()
  const times = new Map(Array.from({ length: 50 }, (_, index) => [`p${index}`, now - index * DAY - 1]))
  const batches = groupOwnersByLastDownload(new Map([...times, ['new', null]]), now)
  // Shows the number of projects and the age in days of the earliest time. After `new` come p0, p1
  // to p6, p7 to p29 and p30 to p49. Asking from the earliest time means that no project misses
  // changes, though newer ones may get rows twice.
  expect(batches.map(({ owners, since }) => [owners.length, since === null ? null : (now - since - 1) / DAY])).toEqual([
    [1, null],
    [1, 0],
    [6, 6],
    [23, 29],
    [20, 49],
  ])
})

describe('a long response', () => {
  const answerOf = (fields: object) => parseResponseInSlices(new Blob([JSON.stringify({ State: 1, ...fields })]))

  it('is read in slices that hold every row, as one list or as several', async () => {
    const rows = Array.from({ length: 2000 }, (_, id) => ({ id, list: [[id], {}] }))
    const all = (slices: unknown) => (slices as RowSlices).each((slice) => Promise.resolve(slice))
    // The `PostContent` inside `Callback` comes first and must stay a plain list: only the outer
    // one is cut.
    const { PostContent: slices, ...rest } = await answerOf({ Callback: { PostContent: [1] }, PostContent: rows })
    expect(await all(slices)).toEqual(rows)
    expect(rest).toEqual({ Callback: { PostContent: [1] }, State: 1 })
    // Lists directly in the object become slices, even an empty one; a list one level deeper stays
    // as it is.
    const { PostContent } = await answerOf({ PostContent: { first: rows, none: [], more: { list: [2] }, last: [[1]] } })
    const several = PostContent as Record<string, unknown>
    expect(several.more).toEqual({ list: [2] })
    expect(await Promise.all(['first', 'none', 'last'].map((name) => all(several[name])))).toEqual([rows, [], [[1]]])
  })

  it('is sorted by its key when `sortedBy` names it', async () => {
    // 7 and 3000 share no factor, so each number from 0 to 2999 appears once, out of order. Four
    // digits make text sort like numbers.
    const rows = Array.from({ length: 3000 }, (_, id) => ({ ID: `${(id * 7) % 3000}`.padStart(4, '0') }))
    answer = () => rows
    const slices: object[][] = []
    await downloadChanges<(typeof rows)[0], never>({
      ...buildings,
      sortedBy: 'ID',
      store(slice) {
        slices.push(slice)
        return Promise.resolve([])
      },
    })
    expect(slices.map(({ length }) => length)).toEqual([999, 999, 999, 3])
    expect(slices.flat()).toEqual([...rows].sort((one, other) => Number(one.ID) - Number(other.ID)))
  })

  it.each([[null], [{ list: { list: [1] } }], ['text']])('keeps content that is no list: %j', async (PostContent) => {
    expect((await answerOf({ PostContent })).PostContent).toEqual(PostContent)
  })
})

it('readers of a table that is being replaced see all old rows or all new ones', async () => {
  const rows = (count: number, state: string) => Array.from({ length: count }, (_, id) => ({ id, state }))
  await replaceTableRows('t', rows(1200, 'old'))
  // Not awaited, so that the five reads below start before the replacement has ended.
  const replacing = replaceTableRows('t', rows(1100, 'new'))
  const seen = await Promise.all(Array.from({ length: 5 }, () => DBUtils.sql.select<{ state: string }>('t')))
  await replacing
  for (const all of [...seen, await DBUtils.sql.select<{ state: string }>('t')]) {
    expect([
      ['old', 1200],
      ['new', 1100],
    ]).toContainEqual([all[0]!.state, all.length])
  }
  // SQLite doesn't set this limit below the present size, so the database can hardly grow. The
  // long row fails after the first one, and the 1100 old rows must survive.
  await DBUtils.sql.execute('PRAGMA max_page_count = 4')
  await expect(replaceTableRows('t', [{ id: 1 }, { text: 'x'.repeat(1_000_000) }])).rejects.toThrow('手机存储空间不足')
  expect(await DBUtils.sql.select('t')).toHaveLength(1100)
})

it('a person who leaves one organisation stays in the other, whether the server sends a status or a flag', async () => {
  const person = (id: string, OrgID: string, more: object = {}) => ({ id, OrgID, username: id, status: 10, ...more })
  answer = () => [person('a', 'X'), person('a', 'Y'), person('b', 'X'), person('c', 'X')]
  await SynchronizeAccountList({ ProjectOrgIDList: ['X', 'Y'] })
  // Status 40 and `isdeleted` both remove a row. Person and organisation together identify it, so
  // a leaves X but stays in Y.
  answer = () => [person('a', 'X', { status: 40 }), person('b', 'X', { isdeleted: '1' })]
  await SynchronizeAccountList({ ProjectOrgIDList: ['X', 'Y'] })
  const people = await DBUtils.sql.select<{ id: string; OrgID: string }>('t_personnel_company')
  expect(people.map(({ id, OrgID }) => id + OrgID).sort()).toEqual(['aY', 'cX'])
})

it('the login page of a Wi-Fi counts as no answer of the server', async () => {
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  // The page comes with status 200 and contains a JSON list, and neither may make it count as an
  // answer.
  answer = () => '<html><script>{"a":[1]}</script>'
  const failure = await downloadChanges(buildings).catch((error: unknown) => error)
  expect(failureReasonText(failure)).toBe(NETWORK_BROKEN_TEXT)
  expect(stored()).toBeNull()
})
