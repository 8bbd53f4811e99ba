import { shell } from '@shell'
import { beforeAll, expect, it, vi } from 'vitest'
import { accounts, projects } from '../../server/company/records'
import { fillSamples } from '../../server/samples/fill'
import { Store } from '../../server/store/store'
import type { TableDefinition } from '../../server/store/table'
import { checkProblems, problemTrackings } from '../../server/work/checkProblems'
import { designProblems } from '../../server/work/designInspections'
import { progressReports } from '../../server/work/imageProgress'
import { measurements } from '../../server/work/measurements'
import { processAcceptances } from '../../server/work/processAcceptances'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { MemoryServer } from '../../tests/support/memoryServer'
import { post } from '@/app/request'
import { DBUtils } from '@/db'
import { emptyStates, synchronise } from './run'

vi.mock('./areas/pictures', () => ({ default: { steps: [] } }))

const store = new Store()
const server = new MemoryServer(store)

let project: { ProID: string; OrgID: string }
let userId: string

/** A phone on which somebody has worked without a network; the text tells his records from those of others. */
async function newPhone(text: string) {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  memoryPhone.storage.remove('_last_get_time')
  const CheckProblemID = `problem ${text}`
  store.change(() => store.table(checkProblems).put({
    CheckProblemID, ProID: project.ProID, Status: 1, CreaterID: userId, RectificationID: userId, images: [],
  }))
  const queued = { saveLocalTime: text, missionStatus: 200 }
  const model = { ProID: project.ProID, note: text }
  const rows: Record<string, object> = {
    t_local_check: { ...queued, ...model },
    t_local_tracking: { CheckProblemID, ProblemTrackingType: 3, Content: text, pics: [] },
    t_local_acceptance: { ...queued, IsPass: null, ProcessAcceptanceModel: model },
    t_local_quantity: { ...queued, MeasureModel: model },
    t_local_dsProblem: {
      ...queued, CheckProblemModel: { ...model, ParentProjectID: project.ProID }, BaseInfoModel: {},
    },
    t_local_Progress: { ...queued, ProjectID: project.ProID, Remark: text },
  }
  for (const [table, row] of Object.entries(rows)) await DBUtils.sql.create(table, Object.keys(row), row)
  return Object.keys(rows)
}

const run = async () => synchronise(await emptyStates())

/** How often each of the records has arrived. */
function arrived(text: string) {
  const count = (rows: readonly object[]) => rows.filter((row) => JSON.stringify(row).includes(`"${text}"`)).length
  return [checkProblems, problemTrackings, processAcceptances, measurements, designProblems, progressReports]
    .map((table) => count(store.table(table as TableDefinition<never>).all()))
}

const WORK = /^t_local|^t_debug|_tracking$|^t_check_|^t_process_|^t_measureList|dsproblem/

async function baseData() {
  const { rows } = await DBUtils.sql.execute('SELECT name FROM sqlite_master WHERE type = \'table\' ORDER BY name')
  const names = rows.map(({ name }) => String(name)).filter((name) => name === 't_check_item' || !WORK.test(name))
  const tables = await Promise.all(names.map(async (name) =>
    [name, (await DBUtils.sql.select(name)).map((row) => JSON.stringify(row)).sort()]))
  return Object.fromEntries(tables) as Record<string, string[]>
}

let undisturbed: Record<string, string[]>
let last: number

beforeAll(async () => {
  await fillSamples(store)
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

it('an undisturbed run brings the data and sends the work, once', () => {
  expect(undisturbed.t_room!.length).toBeGreaterThan(400)
  expect(arrived('undisturbed')).toEqual([1, 1, 1, 1, 1, 1])
})

it.each([
  ['the network goes at any request', false],
  ['the answer to any request gets lost', true],
])('nothing is lost or doubled when %s', async (_, after) => {
  for (let request = 1; request <= last; request++) {
    const text = `${request} ${after}`
    const queues = await newPhone(text)
    server.requests = 0
    server.cut = { request, after }
    expect(await run(), text).not.toEqual([])
    server.cut = null
    expect(await run(), text).toEqual([])
    expect(arrived(text), text).toEqual([1, 1, 1, 1, 1, 1])
    for (const queue of queues) expect(await DBUtils.sql.select(queue), text).toEqual([])
    expect(await baseData(), text).toEqual(undisturbed)
  }
}, 120_000)
