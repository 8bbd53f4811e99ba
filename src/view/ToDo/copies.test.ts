import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import Acceptances from './AcceptanceList/acceptanceList.vue'
import Problems from './CheckProblem/index.vue'
import DesignProblems from './DesignChecking/index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string, fields: object) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const VOID = 255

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
    memoryPhone.reset()
    Object.assign(shell, { database: await memoryDatabase() })
    await DBUtils.openDatabase('zelmora', '')
    NativeUtil.storage('UserInfo', { ID: 'me', OrgModel: { id: 'firm' } })
    NativeUtil.storage('NowProject', JSON.stringify({ ProID: 'here' }))
    // The test has no canvas on which the mask could be drawn.
    vi.spyOn(NativeUI, 'createWatermarkMask').mockReturnValue(undefined)
    EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
    await DBUtils.saveRecords('t_projects_Synchronize', 'ProID', [{ ProID: 'here' }])
    const times = { CreateTime: '', UpdateTime: '' }
    const record = (id: string, Status = 1) => ({ [key]: id, ProID: 'here', Status, ...times, ...person })
    await DBUtils.saveRecords(table, key, [record('kept'), record('voided')])
    post.mockResolvedValue({ PostContent: { [answer]: record('voided', VOID) } })
    const app = createApp(page)
    app.config.warnHandler = () => undefined
    const root = document.createElement('div')
    document.body.append(root)
    app.mount(root)
    const rows = () => root.querySelectorAll('.row-button').length
    await vi.waitFor(() => expect(rows()).toBe(2))
    EventUtil.trigger('record_change', { id: 'voided' })
    await vi.waitFor(() => expect(rows()).toBe(1))
    app.unmount()
  },
)
