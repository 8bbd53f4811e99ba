import { expect, it, vi } from 'vitest'
import '../../../tests/support/memoryPhone'
import { emptyStation, toEditableLog } from './form'
import { mergeWithNewestStation } from './merging'
import type { ConstructionEntry, LocalStation, MeasuredValue, StationRecord, SupervisorLog } from './records'

const phone = vi.hoisted(() => ({ user: '' }))
/** Stores a record as it comes, apart from the ids of new rows. */
const server = vi.hoisted(() => ({ record: {} as StationRecord, ids: 0 }))
vi.mock('@/app/permissions', () => ({ signedInUser: () => ({ ID: phone.user }) }))
vi.mock('./lists', () => ({ SupervisorLogGet: () => Promise.resolve(structuredClone(server.record)) }))
vi.mock('./catalogue', () => ({
  readStationCheckItems: () => Promise.resolve([...'ABC'].map((id) => ({ SupervisorTypeCheckItemID: id }))),
  readStationTargets: () =>
    Promise.resolve(
      [...'abc'].map((id) => ({ SupervisorTypeTargetID: id, SupervisorTypeCheckItemID: id.toUpperCase() })),
    ),
}))

const [ME, COLLEAGUE] = ['me', 'he']

/** "a5" is the value 5 of the target a, "me:A+" my verdict that the item A has passed. */
const describeRows = ({ ConstructionList, CheckDataList }: StationRecord) =>
  [
    ...CheckDataList.map((value) => `${value.SupervisorTypeTargetID}${value.TargetValue}`),
    ...ConstructionList.map(
      (entry) => `${entry.CreaterID}:${entry.SupervisorTypeCheckItemID}${entry.IsComplete ? '+' : '-'}`,
    ),
  ]
    .sort()
    .join(' ')

/** Returns the record after a user has changed its rows to these. Rows that were there before keep their ids. */
function edited({ SupervisorLog, ...before }: StationRecord, rows: string, log: Partial<SupervisorLog> = {}) {
  const [verdicts, values] = [[...before.ConstructionList], [...before.CheckDataList]]
  const take = <Row>(list: Row[], isWanted: (row: Row) => boolean) => {
    const place = list.findIndex(isWanted)
    return place < 0 ? undefined : list.splice(place, 1)[0]
  }
  const record: StationRecord = { ...emptyStation(), SupervisorLog: { ...SupervisorLog, ...log } }
  for (const row of rows.split(' ').filter(Boolean)) {
    const [, CreaterID, SupervisorTypeCheckItemID, sign] = /^(.+):(.)(.)$/.exec(row) ?? []
    const verdict = { CreaterID, SupervisorTypeCheckItemID, IsComplete: sign === '+' ? 1 : 0 } as ConstructionEntry
    const value = { SupervisorTypeTargetID: row[0], SupervisorTypeCheckItemID: row[0]!.toUpperCase() } as MeasuredValue
    if (CreaterID) {
      const isKept = (each: ConstructionEntry) =>
        Object.entries(verdict).every(([field, content]) => each[field as keyof ConstructionEntry] === content)
      record.ConstructionList.push(take(verdicts, isKept) ?? verdict)
    } else {
      const old = take(values, (each) => each.SupervisorTypeTargetID === row[0])
      record.CheckDataList.push({ SupervisorLogCheckDataID: null, ...value, ...old, TargetValue: row.slice(1) })
    }
  }
  return record
}

const store = ({ SupervisorLog, ConstructionList, CheckDataList }: StationRecord) => {
  const id = () => String(++server.ids)
  server.record = structuredClone({
    SupervisorLog,
    ConstructionList: ConstructionList.map((row) => ({ SupervisorLogConstructionID: id(), ...row })),
    CheckDataList: CheckDataList.map((row) => ({
      ...row,
      SupervisorLogCheckDataID: row.SupervisorLogCheckDataID ?? id(),
    })),
    CheckProblemList: [],
  })
}

async function send(user: string, versions: StationRecord[] | undefined, version: StationRecord) {
  phone.user = user
  store(await mergeWithNewestStation({ ...version, knownVersions: versions && [...versions] } as LocalStation))
}

/** Stores a record, and returns it as both people open it. */
function begin(rows: string): StationRecord {
  store(edited(emptyStation(), rows, { SupervisorLogID: 'station', Status: 1, HandoverID: COLLEAGUE }))
  return { ...structuredClone(server.record), SupervisorLog: toEditableLog(server.record.SupervisorLog) }
}

it.each([
  ['a new value from each', 'a1', ['a1 b2'], 'a1 c3', 'a1 b2 c3'],
  ['an equal new value from each', '', ['a1'], 'a1', 'a1 a1'],
  ['different corrections of one value', 'a1', ['a2'], 'a3', 'a2 a3'],
  ['a value that I remove and one that the colleague removes', 'a1 b2 c3', ['b2 c3'], 'a1 b2', 'b2'],
  ['a new value that I correct twice after lost responses', '', ['a1', 'a2', 'a3'], 'b4', 'a3 b4'],
  ['a value that I correct and restore after a lost response', 'a1', ['a2', 'a1'], 'a1 b4', 'a1 b4'],
  ['a verdict from each on one item', '', ['me:A+'], 'he:A-', 'he:A- me:A+'],
  ['a verdict that I change after a lost response', 'he:A+', ['he:A+ me:A+', 'he:A+ me:A-'], 'he:A-', 'he:A- me:A-'],
  ['a verdict that I take back after a lost response', 'me:A+', ['me:A+ me:B+', 'me:A+'], 'me:A+ he:B+', 'he:B+ me:A+'],
])('two people change a record: %s', async (_, before, mine, theirs, expected) => {
  const results = new Set<string>()
  const earlier = mine.length - 1
  for (let arrivals = 0; arrivals < 2 ** earlier; arrivals++) {
    for (let turn = 0; turn <= earlier; turn++) {
      const seen = begin(before)
      const versions = [seen]
      for (const [attempt, rows] of mine.entries()) {
        if (attempt === turn) await send(COLLEAGUE, [seen], edited(seen, theirs))
        const version = edited(seen, rows)
        if (attempt === earlier || arrivals & (2 ** attempt)) await send(ME, versions, version)
        versions.push(version)
      }
      const ids = server.record.CheckDataList.map((value) => value.SupervisorLogCheckDataID)
      expect(new Set(ids).size).toBe(ids.length)
      results.add(describeRows(server.record))
    }
  }
  expect([...results]).toEqual([expected])
})

it.each([
  ['new rows from each', 'a1', 'a1 b2 me:A+', 'a1 c3 he:B-', 'a1 b2 c3 he:B- me:A+'],
  ['different corrections of one value', 'a1', 'a2', 'a3', 'a2 a3'],
  ['a verdict that I change', 'me:A+', 'me:A-', 'me:A+ b2', 'b2 me:A-'],
])(
  'a record without known versions loses nothing, even if sent twice: %s',
  async (_, before, mine, theirs, expected) => {
    const seen = begin(before)
    await send(COLLEAGUE, [seen], edited(seen, theirs))
    const version = edited(seen, mine, { Remark: '下雨' })
    for (let attempt = 0; attempt < 2; attempt++) {
      await send(ME, undefined, version)
      expect(describeRows(server.record)).toBe(expected)
      expect(server.record.SupervisorLog.Remark).toBe('下雨')
    }
  },
)

const completed = { Status: 2, IsCompleted: 1, HandoverID: null, CompleteTime: '2026-03-01 12:00' } as const

it.each<[string, Partial<SupervisorLog>[], Partial<SupervisorLog>, Partial<SupervisorLog>]>([
  ['I hand the record over, and he completes it', [{ HandoverID: 'she' }], completed, completed],
  ['I complete it, and he adds a remark', [completed], { Remark: '下雨' }, { ...completed, Remark: '下雨' }],
  [
    'I correct the time after a lost response',
    [completed, { ...completed, CompleteTime: '2026-03-01 12:30' }],
    {},
    { ...completed, CompleteTime: '2026-03-01 12:30' },
  ],
  [
    'I mark the plan, and he corrects the floor',
    [{ ProjectPicTagJson: '[1]' }],
    { FloorID: '3', FloorName: '3' },
    { FloorID: '3', FloorName: '3', ProjectPicTagJson: null },
  ],
])('two people change the log of a record: %s', async (_, mine, theirs, expected) => {
  const seen = begin('a1')
  await send(COLLEAGUE, [seen], edited(seen, 'a1', theirs))
  const versions = [seen]
  for (const log of mine) {
    const version = edited(seen, 'a1', log)
    await send(ME, versions, version)
    versions.push(version)
  }
  expect(server.record.SupervisorLog).toMatchObject(expected)
})

it('the progress of a record counts the rows of both people, but otherwise stays as its page has counted it', async () => {
  const seen = begin('a1 me:A+')
  const progress = { ConstructionDescription: '1/3', CheckDataDescription: '1/4' }
  await send(ME, [seen], edited(seen, 'a1 me:A+', progress))
  expect(server.record.SupervisorLog).toMatchObject(progress)
  await send(COLLEAGUE, [seen], edited(seen, 'a1 b2 me:A+ he:B-', progress))
  await send(ME, [seen], edited(seen, 'a1 c2 me:A+ me:C-', progress))
  expect(server.record.SupervisorLog).toMatchObject({
    ConstructionDescription: 'finish',
    CheckDataDescription: 'finish',
  })
})

it('an equal value from another user stays, too, if the record has waited and its own verdict is missing', async () => {
  const seen = begin('')
  await send(COLLEAGUE, [seen], edited(seen, 'a1'))
  const waiting = edited(seen, 'a1 me:A+')
  await send(ME, [seen, waiting], waiting)
  await send(ME, [seen, waiting], waiting)
  expect(describeRows(server.record)).toBe('a1 a1 me:A+')
})
