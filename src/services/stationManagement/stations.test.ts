import { shell } from '@shell'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { buildings, projects } from '../../../server/company/records'
import { SLAB_CONCRETING } from '../../../server/dictionaries/stationTexts'
import { stationTypes } from '../../../server/dictionaries/stationTypes'
import { fillSamples } from '../../../server/samples/fill'
import { Store } from '../../../server/store/store'
import { stationRecords, type StationRequest } from '../../../server/work/stationManagement/watches'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../tests/support/memoryServer'
import type { UserRecord } from '@/app/permissions'
import { http, installRequestLayer, post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { noteLastDownloadTimes } from '@/sync/lastDownloads'
import { resetStationDownload, SupervisorLogSynchronizeMyList } from './copies'
import { emptyStation, loadStoredStationRecord, stationCompletionChanges } from './form'
import { readStoredStations } from './lists'
import {
  type ConstructionEntry,
  type LocalStation,
  STATION_STATUS,
  type StationFile,
  type StationProblem,
  type StationRecord,
  type SupervisorLog,
} from './records'
import { deleteStationDraft, readStationCopy, saveStation } from './store'
import { STATION_TABLES } from './tables'
import { SupervisorLogCreate, uploadStations } from './upload'

const store = new Store()
const server = new MemoryServer(store)
installRequestLayer({ returnToLogin: () => Promise.resolve() })
Expansion.AliOSS.open = false
shell.transfers.send = server.takeFile
const removed: string[] = []
shell.files.remove = (path) => {
  removed.push(path)
  return Promise.resolve()
}
shell.files.read = (path) => Promise.resolve(new Blob([path]))

let log: SupervisorLog

beforeAll(async () => {
  await fillSamples(store)
  const { Msg, PostContent: user } = await post<UserRecord>('login', {
    PostContent: { UserName: '13800000002', Password: 'site2026' },
  })
  memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
  const { ProID } = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  const { BuildingID } = store.table(buildings).where({ ProjectID: ProID })[0]!
  const { SupervisorTypeID } = store.table(stationTypes).where({ SupervisorTypeName: SLAB_CONCRETING })[0]!
  log = { ...emptyStation().SupervisorLog, SupervisorTypeID, ProjectID: ProID, BuildingID, HandoverID: user.ID }
})

beforeEach(async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  resetStationDownload()
  server.cut = null
})

const entry = (...ImgList: StationFile[]) => ({ SupervisorTypeCheckItemID: 'item', ImgList }) as ConstructionEntry
const station = (saveLocalTime: string, more: Partial<LocalStation> = {}): LocalStation => ({
  ...emptyStation(),
  SupervisorLog: log,
  saveLocalTime,
  missionStatus: 200,
  ...more,
})

/** Pretends that there was a later download without changes. The extra day allows for the server's time zone. */
const noteLaterDownload = () => noteLastDownloadTimes('supervisorLogTime', ['supervisorLog'], Date.now() + 86_400_000)

it('after a network failure only the record is sent again, not its files, and each verdict keeps its own files', async () => {
  await saveStation(
    station('long watch', {
      ConstructionList: [
        { ...entry({ source: '_doc/video.mp4', category: 'video' }), CreateTime: '2026-03-01 08:00:00' },
        {
          ...entry({ source: '_doc/1.jpg', foreground: '_doc/1.png', category: 'camera' }),
          CreateTime: '2026-03-01 09:00:00',
        },
      ],
    }),
  )
  server.requests = 0
  server.cut = { request: 3, after: false }
  await expect(uploadStations()).rejects.toThrow()
  expect(await DBUtils.sql.select(STATION_TABLES.LOCAL, { missionStatus: 200 })).toHaveLength(1)
  expect(removed).toEqual([])
  server.cut = null
  server.requests = 0
  await uploadStations()
  expect(server.requests).toBe(1)
  expect(await DBUtils.sql.select(STATION_TABLES.LOCAL)).toEqual([])
  expect(removed.sort()).toEqual(['_doc/1.jpg', '_doc/1.png', '_doc/video.mp4'])
  const files = store
    .table(stationRecords)
    .all()
    .at(-1)!
    .entries.map(({ Attachment }) => JSON.parse(Attachment!) as StationFile[])
  // Photos with a layer are uploaded first.
  expect(files).toMatchObject([
    [{ FileUrl: 'file-1.jpg', category: 'video' }],
    [{ FileUrl: 'file-0.jpg', FileName: 'file-0.jpg', category: 'camera' }],
  ])
})

it('a refused record becomes a draft again, and the reason of the server is reported', async () => {
  await saveStation(station('refused', { SupervisorLog: { ...log, BuildingID: 'elsewhere' } }))
  await expect(uploadStations()).rejects.toThrow('旁站部位不在此项目中')
  expect(await DBUtils.sql.select(STATION_TABLES.LOCAL)).toMatchObject([{ saveLocalTime: 'refused', missionStatus: 0 }])
})

it('a waiting version replaces the copy of its record, which is downloaded again when the version is deleted', async () => {
  await SupervisorLogSynchronizeMyList()
  const [first, ...others] = await readStoredStations()
  const copy = (await readStationCopy(first!.SupervisorLogID!))!
  expect(copy.ConstructionList.length).toBeGreaterThan(0)
  const version = { ...copy, CheckProblemList: [], saveLocalTime: 'changed', missionStatus: 200 }
  await saveStation(version)
  expect(await readStationCopy(first!.SupervisorLogID!)).toBeNull()
  expect(await readStoredStations()).toEqual(
    [{ ...first, key: 'changed', saveLocalTime: 'changed', missionStatus: 200 }, ...others].map(
      (row) => expect.objectContaining(row) as object,
    ),
  )
  noteLaterDownload()
  await deleteStationDraft(version)
  await SupervisorLogSynchronizeMyList()
  expect(await readStoredStations()).toEqual([first, ...others])
})

it('a waiting version is listed by its start time, even if the server writes times in another format', async () => {
  const starts = { late: '2026/11/03 08:00:00', middle: '2026/11/02 08:00:00', early: '2026/9/30 08:00:00' }
  const logs = Object.entries(starts).map(([SupervisorLogID, StartTime]) => ({ ...log, SupervisorLogID, StartTime }))
  await DBUtils.tableHandle(logs, STATION_TABLES.LOGS, 'SupervisorLogID')
  await saveStation(
    station('changed', { SupervisorLog: { ...log, SupervisorLogID: 'middle', StartTime: '2026-11-02 08:00' } }),
  )
  expect((await readStoredStations()).map(({ SupervisorLogID }) => SupervisorLogID)).toEqual([
    'late',
    'middle',
    'early',
  ])
})

it('the phone keeps the pictures of open records, but not of completed ones', async () => {
  const named = await SupervisorLogSynchronizeMyList()
  const statusOf = new Map((await readStoredStations()).map(({ SupervisorLogID, Status }) => [SupervisorLogID, Status]))
  const entries = await DBUtils.sql.select<ConstructionEntry & { pictures: string[] }>(STATION_TABLES.CONSTRUCTIONS)
  const kept = entries.map(
    ({ SupervisorLogID, ImgList, pictures }) =>
      `${statusOf.get(SupervisorLogID)} ${ImgList![0]?.category} ${pictures.length > 0}`,
  )
  // Videos are not kept: they are downloaded when a user plays them.
  expect([...new Set(kept)].sort()).toEqual(['1 album true', '1 camera true', '1 video false', '2 album false'])
  expect(named).toEqual(entries.flatMap(({ pictures }) => pictures))
})

it('records are listed even if none of them has a unit or room', async () => {
  const row = {
    SupervisorLogID: 'w',
    SupervisorTypeName: '浇筑',
    Status: 1,
    StartTime: '2026-03-01 08:00',
    BuildingName: '1#楼',
  }
  await DBUtils.tableHandle([row], STATION_TABLES.LOGS, 'SupervisorLogID')
  expect(await readStoredStations()).toMatchObject([row])
})

it("a record that the phone can't store completely is not listed until the next download", async () => {
  await SupervisorLogSynchronizeMyList()
  const rows = await readStoredStations()
  const whole = await readStationCopy(rows[0]!.SupervisorLogID!)
  resetStationDownload()
  vi.spyOn(DBUtils, 'tableHandle').mockRejectedValueOnce(new Error('disk full'))
  await expect(SupervisorLogSynchronizeMyList()).rejects.toThrow('disk full')
  expect(await readStoredStations()).toEqual([])
  await SupervisorLogSynchronizeMyList()
  expect([await readStoredStations(), await readStationCopy(rows[0]!.SupervisorLogID!)]).toEqual([rows, whole])
})

it.each<[string, Partial<SupervisorLog>, Partial<SupervisorLog> | null]>([
  ['to completed only after all checks', { ConstructionDescription: '2/5', CheckDataDescription: 'finish' }, null],
  [
    'to completed, without a successor',
    { ConstructionDescription: 'finish', CheckDataDescription: 'finish' },
    { IsCompleted: 1, Status: 2, HandoverID: null },
  ],
  [
    'back to open, even if a check is unfinished again',
    { IsCompleted: 1, CompleteTime: '2026-03-01 12:00', ConstructionDescription: '4/5' },
    { IsCompleted: 0, Status: 1, CompleteTime: null },
  ],
])('a record is switched %s', (_name, state, changes) => {
  const switched = stationCompletionChanges({ ...log, ...state })
  if (changes) expect(switched).toMatchObject(changes)
  else expect(switched).toBeNull()
})

it('a record whose response was lost is still on the phone after it was sent again, even much later', async () => {
  await SupervisorLogSynchronizeMyList()
  const { SupervisorLogID } = (await readStoredStations()).find(({ Status }) => Status === STATION_STATUS.HANDED_OVER)!
  await saveStation(station('unheard', (await readStationCopy(SupervisorLogID!))!))
  server.cut = { request: server.requests + 1, after: true }
  await expect(uploadStations()).rejects.toThrow()
  await SupervisorLogSynchronizeMyList()
  noteLaterDownload()
  await uploadStations()
  await SupervisorLogSynchronizeMyList()
  expect(await readStationCopy(SupervisorLogID!)).not.toBeNull()
})

it('what another user has entered since the record was opened stays with its photos, even if a response is lost', async () => {
  await SupervisorLogSynchronizeMyList()
  const table = store.table(stationRecords)
  const { SupervisorLogID, entries, values, end } = table
    .all()
    .find((each) => each.end.Status === STATION_STATUS.HANDED_OVER && each.values.length > 1)!
  const seen = await loadStoredStationRecord(SupervisorLogID)
  const theirs = { ...entries[0]!, SupervisorLogConstructionID: 'theirs', CreaterID: 'colleague' }
  const completed = { Status: STATION_STATUS.COMPLETED, IsCompleted: 1, CompleteTime: '2026-03-01 12:00' } as const
  store.change(() =>
    table.update(SupervisorLogID, { entries: [...entries, theirs], end: { ...end, ...completed, HandoverID: null } }),
  )
  const version = (TargetValue: string): StationRecord => ({
    ...seen,
    CheckDataList: [...seen.CheckDataList, { ...seen.CheckDataList[0]!, SupervisorLogCheckDataID: null, TargetValue }],
  })
  server.cut = { request: server.requests + 2, after: true }
  await expect(SupervisorLogCreate(station('mine', { ...version('300'), knownVersions: [seen] }))).rejects.toThrow()
  server.cut = null
  await SupervisorLogCreate(station('mine', { ...version('310'), knownVersions: [seen, version('300')] }))
  const now = table.get(SupervisorLogID)!
  expect(now.values.map(({ TargetValue }) => TargetValue)).toEqual([...values.map((value) => value.TargetValue), '310'])
  expect(now.entries.map(({ Attachment }) => Attachment)).toEqual(
    [...entries, theirs].map(({ Attachment }) => Attachment),
  )
  expect(now.end).toMatchObject(completed)
})

it('a problem that was kept without a rectifier is sent as unassigned', async () => {
  const problem = (RectificationID: string) => ({ Status: 1, IsDirect: true, RectificationID }) as StationProblem
  await saveStation(station('with problems', { CheckProblemList: [problem(''), problem('builder')] }))
  const post = vi.spyOn(http, 'post')
  await uploadStations()
  const { PostContent } = JSON.parse(post.mock.lastCall![1] as string) as { PostContent: StationRequest }
  expect(PostContent.CheckProblemList).toMatchObject([
    { CheckProblemModel: { Status: 3, IsDirect: false } },
    { CheckProblemModel: { Status: 1, IsDirect: true } },
  ])
})
