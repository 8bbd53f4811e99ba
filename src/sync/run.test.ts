import { AxiosError } from 'axios'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { currentProject } from '@/services/projects'
import type { Report, StepContext, SyncProject, SyncStep } from './area'
import { desktopSyncHandler } from './quick'
import { emptyStates, synchronise } from './run'

const steps = vi.hoisted((): SyncStep[] => [])
const ProjectGetSynchronizeAuthorityProjectList = vi.hoisted(() => vi.fn<() => Promise<SyncProject[]>>())
vi.mock('./area', () => ({ loadSteps: () => Promise.resolve(steps) }))
vi.mock('@/services/baseData', () => ({ ProjectGetSynchronizeAuthorityProjectList }))

const project = (ProID: string): SyncProject => ({ ProID, ProName: ProID, OrgID: 'o' })
const noReport: Report = () => undefined
const done = () => Promise.resolve()
const fail = () => Promise.reject(new Error('why'))
const add = (section: SyncStep['section'], run: SyncStep['run'], more: Partial<SyncStep> = {}) =>
  steps.push({ section, order: steps.length, name: `step ${steps.length}`, run, ...more })
const choose = (ProID: string) => memoryPhone.storage.set('NowProject', JSON.stringify(JSON.stringify(project(ProID))))

beforeEach(() => {
  memoryPhone.reset()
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
    const states = await emptyStates()
    const failures = await synchronise(states)
    const rings = (['basicsData', 'procedure', 'designChecking'] as const)
      .map((key) => [states[key].nowVal, states[key].total, states[key].status])
    return { failures: failures.map(({ name }) => name), rings }
  }
  const find = (projects: SyncProject[]) => (context: StepContext) => {
    context.projects = projects
    return Promise.resolve()
  }

  it.each([
    ['with projects', find([project('a')]), ['step 2', 'step 4'], [[2, 2, 0], [1, 1, -2], [2, 2, -1]]],
    ['without any', find([]), ['step 4'], [[2, 2, 0], [1, 1, 0], [2, 2, -1]]],
    ['without their list', fail, ['step 0', 'step 4'], [[2, 2, -2], [1, 1, -2], [2, 2, -1]]],
  ])('%s names what failed and goes on', async (_, projects, failures, rings) => {
    expect(await run(projects)).toEqual({ failures, rings })
  })

  it('ends when the login has ended or the network is gone', async () => {
    add('business', () => { memoryPhone.connection = 'none'; return done() })
    add('business', done)
    expect(await synchronise(await emptyStates())).toEqual([{ name: '网络已断开', reason: '' }])
    memoryPhone.connection = 'wifi'
    steps.length = 0
    const silent = vi.fn<() => Promise<void>>().mockRejectedValue(new AxiosError('timeout', AxiosError.ETIMEDOUT))
    // The page of a Wi-Fi that wants a login.
    silent.mockRejectedValueOnce({ data: '<html>', config: {} })
    for (let count = 0; count < 5; count++) add('business', silent)
    expect((await synchronise(await emptyStates())).at(-1)?.name).toBe('网络不稳定，其余内容没有同步')
    expect(silent).toHaveBeenCalledTimes(3)
    memoryPhone.storage.remove('UserToken')
    expect(await synchronise(await emptyStates())).toEqual([{ name: '登录已失效', reason: '' }])
  })
})

describe('a quick synchronisation', () => {
  const synchronised: string[] = []
  const addQuick = (run: SyncStep['run'] = done) => add('basicsData', (context) => {
    if (context.projects) synchronised.push(context.projects[0]!.ProID)
    return run(context)
  }, { quick: true })

  beforeEach(() => {
    synchronised.length = 0
    choose('b')
    ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a'), project('b')])
  })

  it('runs once for all who ask while another one runs, and for the project that is current then', async () => {
    let finish = () => {}
    const running = new Promise<void>((resolve) => { finish = resolve })
    add('business', () => running)
    addQuick()
    const full = synchronise(await emptyStates())
    const asked = [desktopSyncHandler(noReport), desktopSyncHandler(noReport)]
    choose('a')
    finish()
    await Promise.all([full, ...asked])
    expect(synchronised).toEqual(['a'])
  })

  it('goes on with the project to which the user went over meanwhile', async () => {
    addQuick(() => { choose('a'); return done() })
    await desktopSyncHandler(noReport)
    expect(synchronised).toEqual(['b', 'a'])
  })

  it('keeps the current project as the server describes it now', async () => {
    addQuick()
    const renamed = { ...project('b'), ProName: 'new name' }
    ProjectGetSynchronizeAuthorityProjectList.mockResolvedValue([project('a'), renamed])
    await desktopSyncHandler(noReport)
    expect(currentProject()).toEqual(renamed)
  })

  it('says that the current project is gone, and hands the next one to the workbench', async () => {
    addQuick()
    choose('gone')
    const index = memoryPhone.create({ id: 'index', address: '_www/application/index.html#/index' })
    await desktopSyncHandler(noReport)
    const dialog = memoryPhone.views.find(({ layer }) => layer)
    expect(dialog?.extras.dialogContent).toBe('您已不在项目“gone”中，当前项目改为“a”。')
    expect(index.calls).toEqual([['EventUtil.trigger', 'select_project', { item: project('a') }]])
  })

  it('is complete only when every step was', async () => {
    addQuick(fail)
    addQuick()
    await desktopSyncHandler(noReport)
    expect(memoryPhone.toasts).toEqual(['step 0 出现异常'])
  })
})
