/*
 * Synchronises an in-memory phone with an in-memory server and breaks off requests, to check that
 * unsent records arrive exactly once and the base data ends up complete. The set-up signs in and
 * does one undisturbed run, whose number of requests and resulting tables are the measure for
 * later tests. Each phone's records hold a text of their own, because all phones share one server
 * store and the records of earlier ones stay in it. The test with two users stays at the end,
 * since it leaves another login and its own request adapter behind.
 */
import type { AxiosAdapter } from 'axios'
import { shell } from '@shell'
import { beforeAll, expect, it, vi } from 'vitest'
import { accounts, buildings, floors, memberships, projects, rooms } from '../../server/company/records'
import { commonProblems, processItems } from '../../server/dictionaries/records'
import { fillSamples } from '../../server/samples/fill'
import { Store } from '../../server/store/store'
import type { TableDefinition } from '../../server/store/table'
import { checkProblems, problemTrackings } from '../../server/work/checkProblems'
import { designBatches, designProblems, designProblemTrackings } from '../../server/work/designInspections'
import { houseProblems, houseProblemTrackings } from '../../server/work/houseProblems'
import { imageProgressReports, reportPoints } from '../../server/work/imageProgress'
import { measurements } from '../../server/work/measuredQuantity'
import { processAcceptances } from '../../server/work/processAcceptances'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { MemoryServer } from '../../tests/support/memoryServer'
import { forgetLogin, http, installRequestLayer, post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { countUnsentWork } from '@/services/clearing'
import { readDrafts } from '@/services/drafts'
import type { DesignBatch } from '@/services/designInspection'
import { findSyncTroubles } from '@/services/troubles'
import { signIn } from '@/view/login/signIn'
import { createSyncSectionStates, runFullSynchronisation } from './run'
import { countUnsentRecords } from './waiting'

// Without steps in the pictures area, its requests are neither counted nor cut.
vi.mock('./areas/pictures', () => ({ default: { steps: [] } }))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog: () => Promise.resolve(1) } }))

const store = new Store()
const server = new MemoryServer(store)
shell.transfers.send = server.takeFile
shell.files.read = () => Promise.resolve(new Blob(['photo']))
Expansion.AliOSS.open = false

/** Keeps only 20 rows of a table: the test runs faster, and checks as much. */
function thinOut<Row extends object>(definition: TableDefinition<Row>) {
  // Rows from the 21st on go: a table of 50 keeps its first 20, and one of 20 or fewer stays as it
  // is.
  const table = store.table(definition)
  store.change(() =>
    table
      .all()
      .slice(20)
      .forEach((row) => table.remove(String(row[definition.key]))),
  )
}

let project: { ProID: string; OrgID: string; TopOrgID: string }
let userId: string

/**
 * Makes a phone with unsent records of each kind, and returns their tables. All records hold `text`, by which the test
 * finds them on the server.
 */
async function newPhone(text: string) {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  // The storage outlives the database. With the old times the next run would ask only for later
  // changes, and the new, empty tables would stay incomplete.
  memoryPhone.storage.remove('_last_get_time')
  // The step in t_local_tracking needs its problem on the server. The prefix keeps this record out
  // of the counts, which look for `text` as a whole quoted value.
  const CheckProblemID = `problem ${text}`
  store.change(() =>
    store.table(checkProblems).put({
      CheckProblemID,
      ProID: project.ProID,
      Status: 1,
      CreaterID: userId,
      RectificationID: userId,
      images: [],
    }),
  )
  // With status 200 a record waits to be sent; 0 marks a draft, which the count of unsent records
  // leaves out.
  const queued = { saveLocalTime: text, missionStatus: 200 }
  const model = { ProID: project.ProID, note: text }
  const [item] = store.table(processItems).where({ ProcessAcceptanceType: 1 })
  const [building] = store.table(buildings).where({ ProjectID: project.ProID })
  const [point] = store.table(reportPoints).where({ ProjectID: project.ProID })
  const [{ DesignInspectionBatchID }] = store.table(designBatches).where({ ParentProjectID: project.ProID }) as [
    DesignBatch,
  ]
  const colleague = store
    .table(memberships)
    .where({ TopOrgID: project.TopOrgID })
    .findLast(({ AccountID }) => AccountID !== userId)
  // Each row needs `text` as the complete value of a field that reaches the server: the search
  // includes the quotes, so "1 false" isn't found in "11 false".
  const rows: Record<string, object> = {
    t_local_check: {
      ...queued,
      ...model,
      RectificationRequest: text,
      pics: [{ source: '_doc/photos/1.jpg' }, { source: '_doc/photos/2.jpg' }],
    },
    t_local_tracking: { saveLocalTime: text, CheckProblemID, ProblemTrackingType: 3, Content: text, pics: [] },
    t_local_acceptance: {
      ...queued,
      ProcessAcceptanceModel: {
        ...model,
        ...item,
        PositionStr: text,
        AcceptanceAccountStr: colleague!.AccountID,
      },
      ProcessAcceptanceSiteList: [{ ...building, RoomID: text }],
    },
    t_local_quantity: { ...queued, MeasureModel: { ...building, ...model, FloorID: text } },
    t_local_dsProblem: {
      ...queued,
      CheckProblemModel: { ProblemDescription: text, DesignInspectionBatchID },
      BaseInfoModel: {},
    },
    t_local_Progress: { ...queued, ...point, Status: 1, Remark: text, pics: [{ source: '_doc/photos/3.jpg' }] },
  }
  for (const [table, row] of Object.entries(rows)) await DBUtils.sql.create(table, Object.keys(row), row)
  return Object.keys(rows)
}

const run = async () => runFullSynchronisation(await createSyncSectionStates())

/** The records on the server that hold this text, as JSON, one list for each kind. */
const recordsOf = (text: string) =>
  [checkProblems, problemTrackings, processAcceptances, measurements, designProblems, imageProgressReports].map(
    (table) =>
      store
        .table(table as TableDefinition<never>)
        .all()
        .map((row) => JSON.stringify(row))
        .filter((row) => row.includes(`"${text}"`)),
  )

/** How many records of each kind the server has received. */
const arrived = (text: string) => recordsOf(text).map(({ length }) => length)

/** How many pictures the check problem with this text has on the server. */
const pictures = (text: string) =>
  store
    .table(checkProblems)
    .all()
    .filter(({ RectificationRequest }) => RectificationRequest === text)
    .map(({ images }) => images.length)

/**
 * Tables with work aren't compared: the server keeps what earlier phones sent, so their content
 * can grow from run to run.
 */
const WORK = /^t_local|^t_debug|_tracking$|^t_check_|^t_process_|^t_measureList|dsproblem|t_customer_problem/

async function baseData() {
  const { rows } = await DBUtils.sql.execute("SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name")
  // The pattern also matches t_check_item, which is base data and therefore let in by name.
  const names = rows.map(({ name }) => String(name)).filter((name) => name === 't_check_item' || !WORK.test(name))
  // Sorted fields and rows make the comparison independent of the order of columns and rows: {b:
  // 1, a: 2} becomes [["a",2],["b",1]].
  const tables = await Promise.all(
    names.map(async (name) => [
      name,
      (await DBUtils.sql.select(name)).map((row) => JSON.stringify(Object.entries(row).sort())).sort(),
    ]),
  )
  return Object.fromEntries(tables) as Record<string, string[]>
}

let undisturbed: Record<string, string[]>
/**
 * The number of requests in an undisturbed run, and so the last one that is cut.
 */
let last: number

beforeAll(async () => {
  await fillSamples(store)
  thinOut(rooms)
  thinOut(floors)
  thinOut(commonProblems)
  thinOut(checkProblems)
  thinOut(problemTrackings)
  thinOut(processAcceptances)
  thinOut(measurements)
  const [user] = store.table(accounts).where({ Mobile: '13800000001' })
  userId = user!.ID
  project = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
  const login = await post('login', { PostContent: { UserName: '13800000001', Password: 'site2026' } })
  memoryPhone.storage.set('UserToken', JSON.stringify(login.Msg))
  await newPhone('undisturbed')
  server.requests = 0
  expect(await run()).toEqual([])
  last = server.requests
  undisturbed = await baseData()
})

it('an undisturbed synchronisation downloads the data and sends each record once', () => {
  expect(undisturbed.t_room!.length).toBeGreaterThan(0)
  // In the order of `recordsOf`: problem, step, acceptance, measurement, design problem, progress
  // report.
  expect(arrived('undisturbed')).toEqual([1, 1, 1, 1, 1, 1])
  expect(pictures('undisturbed')).toEqual([2])
})

it('the number of unsent records leaves out the drafts', async () => {
  const queues = await newPhone('counted')
  await DBUtils.sql.insert('t_local_check', { saveLocalTime: 'draft', missionStatus: 0 })
  // t_local_check now has two rows, but the draft doesn't count: six queues give 6.
  expect(await countUnsentRecords()).toBe(queues.length)
})

it('steps on house and design problems are sent, and steps refused before stay listed', async () => {
  await newPhone('earlier')
  const [home, design] = ['home earlier', 'design earlier']
  store.change(() => {
    store.table(houseProblems).put({ HomeCheckProblemID: home, ProID: project.ProID, Status: 1 } as never)
    store.table(designProblems).put({
      DesignInspectionCheckProblemID: design,
      ParentProjectID: project.ProID,
      Status: 1,
      people: [],
    } as never)
  })
  const rows: Record<string, object> = {
    t_local_customer_tracking: {
      saveLocalTime: 4,
      CheckProblemID: home,
      Content: 'earlier',
      pics: [],
      HomeProblemTrackingType: '2',
      onLine: false,
    },
    t_local_dstracking: {
      saveLocalTime: 5,
      missionStatus: 200,
      ProblemImagesList: null,
      ProblemTracking: { DesignInspectionCheckProblemID: design, ProblemTrackingType: 2, Content: 'earlier' },
    },
    t_local_refused_tracking: { saveLocalTime: 'r', CheckProblemID: 'p', label: '已整改', refusal: '问题已关闭' },
    t_local_pile_foundation: { saveLocalTime: 7, session: 's', form: { PilingNo: '12#' }, imgTree: [], imgList: [] },
  }
  for (const [table, row] of Object.entries(rows)) await DBUtils.sql.create(table, Object.keys(row), row)
  // Before the run, waiting records are listed together with the drafts. Afterwards only the row
  // of t_local_pile_foundation is left, which the run doesn't send.
  expect((await readDrafts()).map(({ kind }) => kind.title)).toEqual([
    '检查问题',
    '工序验收',
    '设计巡检问题',
    '实测实量',
    '一桩一验',
  ])
  const failures = await run()
  expect(failures).toEqual([])
  // The run itself has no failures, so this entry comes from t_local_refused_tracking, where the
  // step was refused earlier.
  expect((await findSyncTroubles(failures)).map(({ title, reason }) => [title, reason])).toEqual([
    ['已整改', '问题已关闭'],
  ])
  expect(arrived('earlier')).toEqual([1, 1, 1, 1, 1, 1])
  // `arrived` doesn't look at the steps of house and design problems, so they are counted here.
  const texts = [
    store.table(houseProblemTrackings).all(),
    store.table(designProblemTrackings).where({ DesignInspectionCheckProblemID: design }),
  ].map((steps) => steps.filter(({ Content }) => Content === 'earlier').length)
  expect(texts).toEqual([1, 1])
  expect((await readDrafts()).map(({ kind }) => kind.title)).toEqual(['一桩一验'])
})

// With `after` false the request fails before the server handles it. With true the server has
// already handled it, so a plain repeat could make a second record. Each pass makes two full runs,
// so the limit is 15 minutes.
it.each([
  ['the network breaks at any request', false],
  ['the answer to any request gets lost', true],
])(
  'no record is lost or sent twice when %s',
  async (_, after) => {
    for (let request = 1; request <= last; request++) {
      const text = `${request} ${after}`
      const queues = await newPhone(text)
      // Set to 0 after the phone is made, so that the cut is counted from the start of the run.
      server.requests = 0
      server.cut = { request, after }
      // An empty list here would mean that the break went unnoticed or never happened.
      expect(await run(), text).not.toEqual([])
      server.cut = null
      expect(await run(), text).toEqual([])
      expect(arrived(text), text).toEqual([1, 1, 1, 1, 1, 1])
      expect(pictures(text), text).toEqual([2])
      for (const queue of queues) expect(await DBUtils.sql.select(queue), text).toEqual([])
      // A download time noted before its rows were stored would show here: the second run wouldn't
      // ask for the missing rows again.
      expect(await baseData(), text).toEqual(undisturbed)
    }
  },
  900_000,
)

it("no record of one user is sent under the next user's name, whenever that one signs in", async () => {
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  shell.files.remove = () => Promise.resolve()
  shell.transfers.download = () => Promise.resolve(404)
  // Each pass wraps this first adapter and not the one of the pass before, so the wrappers don't
  // pile up.
  const answer = http.defaults.adapter as AxiosAdapter
  const enter = (account: string) => signIn({ account, password: 'site2026' })
  const [next] = store.table(accounts).where({ Mobile: '13800000002' })
  for (let request = 3; request <= 10; request++) {
    await enter('13800000001')
    const text = `left behind ${request}`
    await newPhone(text)
    let takingOver: ReturnType<typeof enter> | undefined
    server.requests = 0
    http.defaults.adapter = (config) => {
      // With `request` 3, the change of user starts once two requests are counted. Later requests,
      // including those of the sign-in, can meet the condition too, but ??= keeps the first
      // change. The current request isn't held up and goes out while the login changes.
      if (server.requests + 1 >= request) takingOver ??= forgetLogin().then(() => enter('13800000002'))
      return answer(config)
    }
    await run()
    expect(await takingOver, text).toEqual({ kind: 'entered' })
    expect(await countUnsentWork(), text).toBe(0)
    expect(await run(), text).toEqual([])
    // Records that arrived under the first user are allowed; only the next user's id in them would
    // be wrong.
    expect(
      recordsOf(text)
        .flat()
        .filter((record) => record.includes(next!.ID)),
      text,
    ).toEqual([])
  }
})
