/*
 * Opens three to-do pages on an in-memory database and checks that their rows follow changes made
 * elsewhere. Each page reads records stored on the phone, of which those naming the user `me` in
 * project `here` are expected as rows. Events then announce a change: a message about one record,
 * for which the mocked `post` supplies the new state, or the end of a synchronisation. Records
 * must be stored before the event that makes the page read them.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { SYNCHRONISED_EVENT } from '@/sync/storedLists'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import Acceptances from './AcceptanceList/acceptanceList.vue'
import Problems from './CheckProblem/index.vue'
import DesignProblems from './DesignChecking/index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string, fields: object) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const VOID = 255

// Each test gets a new database, so rows saved by one case aren't counted in the next. The shell
// must hold it before `openDatabase` runs. The ids stored here have to match those in the records
// below, `me` and `here`.
beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  NativeUtil.storage('UserInfo', { ID: 'me', OrgModel: { id: 'firm' } })
  NativeUtil.storage('NowProject', JSON.stringify({ ProID: 'here' }))
  // The test has no canvas on which the mask could be drawn.
  vi.spyOn(NativeUI, 'createWatermarkMask').mockReturnValue(undefined)
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

function open(page: Component) {
  const app = createApp(page)
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  document.body.append(root)
  app.mount(root)
  // `rows` queries the page anew at each call, so it can be polled. It counts within its own root,
  // as the roots of earlier tests stay in the document.
  return { app, root, rows: () => root.querySelectorAll('.row-button').length }
}

const synchroniseProjects = () => DBUtils.saveRecords('t_projects_Synchronize', 'ProID', [{ ProID: 'here' }])
/**
 * The key's name differs by table, so it is computed. `person` holds the field that makes the
 * record a to-do of the user.
 */
const waitingRecord = (key: string, id: string, person: object, Status = 1) => ({
  [key]: id,
  ProID: 'here',
  Status,
  CreateTime: '',
  UpdateTime: '',
  ...person,
})

// Each case gives the page, its table and key, the field of the response that holds the record,
// and the field that names the user. Two cases share `CheckProblemModel` although their tables and
// keys differ.
it.each([
  ['problem', Problems, 't_check_problem', 'CheckProblemID', 'CheckProblemModel', { RectificationID: 'me' }],
  [
    'acceptance',
    Acceptances,
    't_process_ProcessAcceptanceModel',
    'ProcessAcceptanceID',
    'ProcessAcceptanceModel',
    { AcceptanceAccountStr: 'me' },
  ],
  [
    'design problem',
    DesignProblems,
    't_check_dsproblem',
    'DesignInspectionCheckProblemID',
    'CheckProblemModel',
    { PrincipalID: 'me' },
  ],
] as const)(
  'a %s that another user has voided leaves the to-dos on the phone with the message about it',
  async (_, page, table, key, answer, person) => {
    await synchroniseProjects()
    const record = (id: string, Status?: number) => waitingRecord(key, id, person, Status)
    await DBUtils.saveRecords(table, key, [record('kept'), record('voided')])
    // The server's copy is void, while the phone still has the record with status 1. The row can
    // therefore go only once the page has taken over the response.
    post.mockResolvedValue({ PostContent: { [answer]: record('voided', VOID) } })
    const { app, rows } = open(page)
    // Waits for both rows first. Otherwise the event could come before the page has loaded, and a
    // count of 1 would prove nothing.
    await vi.waitFor(() => expect(rows()).toBe(2))
    EventUtil.trigger('record_change', { id: 'voided' })
    await vi.waitFor(() => expect(rows()).toBe(1))
    app.unmount()
  },
)

it('the acceptances open before the first full synchronisation, and appear after it', async () => {
  const { app, root, rows } = open(Acceptances)
  await vi.waitFor(() => expect(root.innerHTML).toContain('手机上没有待处理的验收'))
  // A phone that hasn't synchronised yet is a normal state, so the empty list must come without an
  // error toast.
  expect(memoryPhone.toasts).toEqual([])
  await synchroniseProjects()
  const acceptance = waitingRecord('ProcessAcceptanceID', 'bath', { AcceptanceAccountStr: 'me' })
  await DBUtils.saveRecords('t_process_ProcessAcceptanceModel', 'ProcessAcceptanceID', [acceptance])
  EventUtil.trigger(SYNCHRONISED_EVENT)
  await vi.waitFor(() => expect(rows()).toBe(1))
  app.unmount()
})
