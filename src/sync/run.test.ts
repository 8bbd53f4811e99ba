import { AxiosError } from 'axios'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { selectFirstProjectIfNone } from '@/services/currentProject'
import { currentProject } from '@/services/projects'
import { desktopSyncHandler } from '@/services/quickSync'
import type { ReportProgress, SyncStepContext, SyncProject, SyncStep } from './area'
import { UnsentRecordsError } from './queue'
import { createSyncSectionStates, sendRecordsDuringPictureDownload, runFullSynchronisation } from './run'
import { refreshEmptyListOnSynchronisation } from './storedLists'
import { readUnfinishedSyncSteps } from './unfinished'

const steps = vi.hoisted((): SyncStep[] => [])
const ProjectGetSynchronizeAuthorityProjectList = vi.hoisted(() => vi.fn<() => Promise<SyncProject[]>>())
const downloadMissingPictures = vi.hoisted(() =>
  vi.fn((_addresses: string[], report: (percent: number) => void) => {
    report(50)
    return Promise.resolve()
  }),
)
vi.mock('./pictures', () => ({ downloadMissingPictures }))
vi.mock('./area', () => ({ loadSyncSteps: () => Promise.resolve(steps) }))
vi.mock('@/services/baseData', () => ({ ProjectGetSynchronizeAuthorityProjectList }))

const project = (ProID: string): SyncProject => ({ ProID, ProName: ProID, OrgID: 'o' })
const noReport: ReportProgress = () => undefined
const done = () => Promise.resolve()
const fail = () => Promise.reject(new Error('why'))
const add = (section: SyncStep['section'], run: SyncStep['run'], more: Partial<SyncStep> = {}) =>
  steps.push({ section, order: steps.length, name: `step ${steps.length}`, run, ...more })
const choose = (ProID: string) => memoryPhone.storage.set('NowProject', JSON.stringify(JSON.stringify(project(ProID))))

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  memoryPhone.storage.set('UserToken', '"token"')
  steps.length = 0
})

describe('a full synchronisation', () => {
  async function run(projects: SyncStep['run'] = done) {
    add('basicsData', projects)
    add('basicsData', done, { needsProjects: true })
    add('procedure', fail, { needsProjects: true })
    add('designChecking', done)
    add('designChecking', fail)
    const states = await createSyncSectionStates()
    const failures = await runFullSynchronisation(states)
    const rings = (['basicsData', 'procedure', 'designChecking'] as const).map((key) => [
      states[key].nowVal,
      states[key].total,
      states[key].status,
    ])
    return { failures: failures.map(({ name }) => name), rings }
  }
  const find = (projects: SyncProject[]) => (context: SyncStepContext) => {
    context.projects = projects
    return Promise.resolve()
  }

  it.each([
    [
      'with projects',
      find([project('a')]),
      ['step 2', 'step 4'],
      [
        [2, 2, 0],
        [1, 1, -2],
        [2, 2, -1],
      ],
    ],
    [
      'without any',
      find([]),
      ['step 4'],
      [
        [2, 2, 0],
        [1, 1, 0],
        [2, 2, -1],
      ],
    ],
    [
      'without their list',
      fail,
      ['step 0', 'step 4'],
      [
        [2, 2, -2],
        [1, 1, -2],
        [2, 2, -1],
      ],
    ],
  ])('%s reports the failed steps, and runs the others', async (_, projects, failures, rings) => {
    expect(await run(projects)).toEqual({ failures, rings })
  })

  it('tries each step, however many get no answer; without a login all steps fail at once', async () => {
    const silent = vi.fn<() => Promise<void>>().mockRejectedValue(new AxiosError('timeout', AxiosError.ETIMEDOUT))
    // The login page of a Wi-Fi comes instead of the first answer.
    silent.mockRejectedValueOnce({ data: '<html>', config: {} })
    for (let count = 0; count < 5; count++) add('business', silent)
    const reasons = async () =>
      (await runFullSynchronisation(await createSyncSectionStates())).map(({ reason }) => reason)
    expect(await reasons()).toEqual(steps.map(() => '网络中断'))
    expect(silent).toHaveBeenCalledTimes(5)
    memoryPhone.storage.remove('UserToken')
    memoryPhone.toasts.length = 0
    expect(await reasons()).toEqual(steps.map(() => '登录已失效'))
    expect(memoryPhone.toasts).toEqual([])
    expect(silent).toHaveBeenCalledTimes(5)
  })

  it('shows the failure message of a step; for some steps only when the server has refused something', async () => {
    const refused = () => Promise.reject(new UnsentRecordsError([{ label: 'a', reason: '已关闭' }]))
    const unheard = () =>
      Promise.reject(
        new UnsentRecordsError([
          { label: 'a', reason: '网络中断' },
          { label: 'b', reason: '' },
        ]),
      )
    const handled = () => Promise.reject(new UnsentRecordsError([{ label: 'a', reason: '已关闭', isTooLate: true }]))
    add('updata', fail, { complaint: '出现异常' })
    add('updata', unheard, { complainsOnlyOfRefusals: true })
    add('updata', refused, { complainsOnlyOfRefusals: true })
    add('updata', handled, { complainsOnlyOfRefusals: true })
    expect(await runFullSynchronisation(await createSyncSectionStates())).toHaveLength(4)
    expect(memoryPhone.toasts).toEqual(['出现异常', 'step 2 出现异常'])
  })
})

it('while pictures are fetched, records can be sent and another synchronisation can run', async () => {
  let arrive = () => {}
  const upload = vi.fn(done)
  add('updata', upload)
  add(
    'downloadPic',
    () =>
      new Promise<void>((resolve) => {
        arrive = resolve
      }),
  )
  const states = await createSyncSectionStates()
  const first = runFullSynchronisation(states)
  await vi.waitUntil(() => states.downloadPic.running)
  expect(await sendRecordsDuringPictureDownload(states)).toEqual([])
  expect([upload.mock.calls.length, states.updata.nowVal, states.downloadPic.running]).toEqual([2, 1, true])
  choose('a')
  ProjectGetSynchronizeAuthorityProjectList.mockResolvedValueOnce([project('a')])
  await desktopSyncHandler(noReport)
  arrive()
  await first
})

it('a failed extra step is reported, but changes neither the progress nor the colour of its section', async () => {
  add('updata', done)
  add('updata', fail, { isUncounted: true })
  const states = await createSyncSectionStates()
  expect(await runFullSynchronisation(states)).toHaveLength(1)
  expect(states.updata).toMatchObject({ nowVal: 1, total: 1, status: 0, running: false })
})

it('an empty list is refreshed after a full or quick synchronisation, a list with rows is not', async () => {
  const page = memoryPhone.create({ id: 'batches', address: '_www/application/index.html#/designInspectionBatch' })
  page.exposed.set('EventUtil.trigger', EventUtil.trigger)
  const list = { rows: [] as object[], refresh: vi.fn() }
  refreshEmptyListOnSynchronisation(list)
  let before = 0
  add('downloadPic', () => {
    before = list.refresh.mock.calls.length
    return done()
  })
  await runFullSynchronisation(await createSyncSectionStates())
  // The list is refreshed before the pictures are fetched.
  expect([before, list.refresh.mock.calls.length]).toEqual([1, 1])
  ProjectGetSynchronizeAuthorityProjectList.mockResolvedValueOnce([project('a')])
  await desktopSyncHandler(noReport)
  expect(list.refresh).toHaveBeenCalledTimes(2)
  list.rows = [{}]
  await runFullSynchronisation(await createSyncSectionStates())
  expect(list.refresh).toHaveBeenCalledTimes(2)
})

it('the first project is chosen for a user who has no current one, and for no other', () => {
  const index = memoryPhone.create({ id: 'index', address: '_www/application/index.html#/index' })
  selectFirstProjectIfNone([])
  expect(currentProject()).toBeNull()
  selectFirstProjectIfNone([project('a'), project('b')])
  selectFirstProjectIfNone([project('b')])
  expect(currentProject()).toEqual(project('a'))
  expect(index.calls).toEqual([['EventUtil.trigger', 'select_project', { item: project('a') }]])
})

describe('a quick synchronisation', () => {
  const synchronised: string[] = []
  const addQuick = (run: SyncStep['run'] = done) =>
    add(
      'basicsData',
      (context) => {
        if (context.projects) synchronised.push(context.projects[0]!.ProID)
        return run(context)
      },
      { quick: true },
    )

  beforeEach(() => {
    synchronised.length = 0
    choose('b')
    ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a'), project('b')])
  })

  it('that is requested twice while another one runs follows once, for the project that is current then', async () => {
    let finish = () => {}
    const running = new Promise<void>((resolve) => {
      finish = resolve
    })
    add('business', () => running)
    addQuick()
    const full = runFullSynchronisation(await createSyncSectionStates())
    const asked = [desktopSyncHandler(noReport), desktopSyncHandler(noReport)]
    choose('a')
    finish()
    await Promise.all([full, ...asked])
    expect(synchronised).toEqual(['a'])
  })

  it('runs again for a project that the user has chosen meanwhile', async () => {
    addQuick(() => {
      choose('a')
      return done()
    })
    await desktopSyncHandler(noReport)
    expect(synchronised).toEqual(['b', 'a'])
  })

  it('tells the user that he has left the current project, and passes the next one to the workbench', async () => {
    addQuick()
    choose('gone')
    const index = memoryPhone.create({ id: 'index', address: '_www/application/index.html#/index' })
    await desktopSyncHandler(noReport)
    const dialog = memoryPhone.views.find(({ layer }) => layer)
    expect(dialog?.extras.dialogContent).toBe('您已不在项目“gone”中，当前项目改为“a”。')
    expect(index.calls[0]).toEqual(['EventUtil.trigger', 'select_project', { item: project('a') }])
  })

  it('reports its progress, and that it is complete only when all data and pictures have come', async () => {
    const named = { quick: true, namesPictures: true } as const
    const sync = async (...downloads: [SyncStep['run'], Partial<SyncStep>][]) => {
      steps.length = 0
      for (const [run, more] of downloads) add('basicsData', run, more)
      add('downloadPic', done, { name: '图片下载' })
      const heard: number[] = []
      memoryPhone.toasts.length = 0
      await desktopSyncHandler((percent) => heard.push(Math.round((percent / 50) * 46)))
      return [heard, memoryPhone.toasts]
    }
    const pictured = () => Promise.resolve(['a.jpg'])
    // In units: 46 for the data, as many again for the pictures.
    expect(await sync([done, { quick: true }], [done, { quick: true, quickUnits: 1 }])).toEqual([
      [1, 2, 3, 4, 5, 92],
      [],
    ])
    expect(await sync([pictured, named])).toEqual([[1, 2, 3, 4, 69, 92], ['同步完成']])
    expect(await sync([pictured, named], [fail, { quick: true }])).toEqual([
      [1, 2, 3, 4, 5, 69, 92],
      ['step 1 出现异常'],
    ])
    downloadMissingPictures.mockRejectedValueOnce(new Error('gone'))
    expect(await sync([pictured, named])).toEqual([[1, 2, 3, 4, 92], ['图片下载 出现异常']])
    // No step names the missing picture again, but this synchronisation still fetches it.
    expect(await sync([done, { quick: true }])).toEqual([[1, 2, 3, 4, 69, 92], ['同步完成']])
    expect(downloadMissingPictures.mock.lastCall![0]).toEqual(['a.jpg'])
    expect(await sync([done, { quick: true }])).toEqual([[1, 2, 3, 4, 92], []])
    ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([])
    expect(await sync([pictured, named])).toEqual([[1, 2, 46], []])
  })
})

it('a failed step stays listed until it succeeds: for all projects only in a full synchronisation', async () => {
  choose('a')
  ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a')])
  const failing = vi.fn<() => Promise<void>>(fail)
  add('business', failing, { quick: true })
  add('basicsData', failing, { quick: true, needsProjects: true })
  add('basicsData', () => Promise.reject(new UnsentRecordsError([])))
  add('batch', failing, { quick: true })
  steps[0]!.run = (context) => {
    context.projects = [project('a')]
    return failing()
  }
  const named = async () => (await readUnfinishedSyncSteps()).map(({ name }) => name)
  await runFullSynchronisation(await createSyncSectionStates())
  expect(await named()).toEqual(['step 0', 'step 1', 'step 3'])
  failing.mockImplementation(done)
  await desktopSyncHandler(noReport)
  expect(await named()).toEqual(['step 1'])
  await runFullSynchronisation(await createSyncSectionStates())
  expect(await named()).toEqual([])
})

it('a step that was running when the phone stopped is listed until a full synchronisation finishes it', async () => {
  choose('a')
  ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a')])
  const bringPictures = vi.fn<() => Promise<void>>(() => new Promise(() => {}))
  add('business', done, { quick: true })
  add('downloadPic', bringPictures)
  const named = async () => (await readUnfinishedSyncSteps()).map(({ name }) => name)
  void runFullSynchronisation(await createSyncSectionStates())
  await vi.waitUntil(() => bringPictures.mock.calls.length)
  expect(await named()).toEqual([])
  memoryPhone.session.clear()
  expect(await named()).toEqual(['step 1'])
  bringPictures.mockImplementation(done)
  await desktopSyncHandler(noReport)
  expect([bringPictures.mock.calls.length, await named()]).toEqual([1, ['step 1']])
  await runFullSynchronisation(await createSyncSectionStates())
  expect(await named()).toEqual([])
})

it('a step that succeeds in another synchronisation meanwhile is not listed again, and a repeated failure is stored once', async () => {
  choose('a')
  ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a')])
  const failing = vi.fn<() => Promise<void>>(fail)
  let finish: (() => void) | undefined
  add('batch', failing, { quick: true })
  add('downloadPic', () => new Promise<void>((resolve) => (finish = resolve)))
  const stored = async () => (await DBUtils.sql.select('t_sync_unfinished')).length
  await desktopSyncHandler(noReport)
  await desktopSyncHandler(noReport)
  expect(await stored()).toBe(1)
  const full = runFullSynchronisation(await createSyncSectionStates())
  await vi.waitUntil(() => finish)
  failing.mockImplementation(done)
  await desktopSyncHandler(noReport)
  finish!()
  await full
  expect(await stored()).toBe(0)
})
