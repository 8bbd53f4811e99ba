import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { storeCurrentProject } from '@/services/projects'
import {
  storeInspectionBatch,
  readStoredInspectionBatch,
  type StoredInspectionBatch,
} from '@/services/specialInspection'
import { todayText } from '@/utils'
import { useInspectionBatchForm } from './batchForm'

const { query, post } = vi.hoisted(() => ({
  query: { InspectionBatchID: '' },
  post: vi.fn<(action: string, request: { PostContent: object; saveLocalTime?: string }) => Promise<object>>(),
}))
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const template = { InspectionTemplateID: 't', TemplateName: '质量', ScoringType: 1, IsOpenScore: false }

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  storeCurrentProject({ ProID: 'here', ProName: '滨江澜庭', OrgID: 'o', AreaOrgID: '', AreaOrgName: '' })
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  vi.spyOn(NativeUI, 'showList').mockResolvedValue(template as never)
  post.mockReset().mockImplementation((action) =>
    Promise.resolve({
      PostContent: {
        GetInspectionTemplate: { Items: [template] },
        CreateInspectionBatch: { InspectionBatchID: 'new' },
      }[action],
    }),
  )
})

/** Answers every download with no changes. */
http.defaults.adapter = (config) => {
  const data = new Blob([JSON.stringify({ State: 1, PostContent: [] })])
  return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
}

async function open(InspectionBatchID = '') {
  Object.assign(query, { InspectionBatchID })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const page = scope.run(useInspectionBatchForm)!
  await vi.waitUntil(() => page.form.ready)
  return page
}
const requestsOf = (action: string) => post.mock.calls.filter(([name]) => name === action).map(([, request]) => request)

it.each([
  ['the group', { OrgType: 3, id: 'top', parentid: '', TopOrgID: 'top' }, 1],
  ['a region', { OrgType: 3, id: 'region', parentid: 'top', TopOrgID: 'top' }, 2],
  ['a project', { OrgType: 3, id: 'o', parentid: 'region', TopOrgID: 'top' }, 3],
  ['a firm', { OrgType: 4, id: 'top', parentid: '', TopOrgID: 'top' }, 3],
])(
  'a new batch by a user of %s has his level and project, and is sent with the same key after a lost response',
  async (_, OrgModel, CheckType) => {
    memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏', OrgModel }))
    const { form, choices } = await open()
    await choices.chooseTemplate()
    Object.assign(form.values, { PersonLiableID: 'm', PersonLiableName: '陈立群' })
    post.mockRejectedValueOnce(new Error('cut'))
    await form.submit()
    await form.submit()
    const [lost, again] = requestsOf('CreateInspectionBatch')
    expect(again).toEqual(lost)
    expect(again!.saveLocalTime).toBeTruthy()
    expect(again!.PostContent).toMatchObject({
      ProID: 'here',
      PrincipalID: 'me',
      CheckType,
      InspectionTemplateID: 't',
      ScoringType: 1,
      PlanDate: `${todayText().replaceAll('-', '/')} 00:00:00`,
    })
    expect(await readStoredInspectionBatch('new')).toBeDefined()
  },
)

it('editing a batch of another project keeps its project, section, day and template, and choosing this template again keeps its name', async () => {
  const kept = {
    ProID: 'there',
    ProName: '云栖',
    ContractRangeID: 's',
    ContractRangeName: '一标段',
    SupervisorID: 'v',
    InspectionTemplateID: 'scored',
    InspectionTemplateName: '安全',
    IsOpenScore: true,
    PlanDate: '2026/01/05 00:00:00',
  }
  const people = { PrincipalID: 'me', PrincipalName: '周敏', PersonLiableID: 'm', PersonLiableName: '陈立群' }
  await storeInspectionBatch({
    InspectionBatchID: 'b',
    InspectionBatchName: '巡检',
    CheckType: 3,
    ...people,
    ...kept,
  } as StoredInspectionBatch)
  const { form, choices } = await open('b')
  vi.mocked(NativeUI.showList).mockResolvedValue({ InspectionTemplateID: 'scored', TemplateName: '安全' } as never)
  await choices.chooseTemplate()
  form.values.Note = '复查'
  await form.submit()
  expect(requestsOf('UpdateInspectionBatch')).toMatchObject([
    { PostContent: { ...kept, InspectionBatchName: '巡检', Note: '复查' } },
  ])
  expect(await readStoredInspectionBatch('b')).toMatchObject({ Note: '复查', ProID: 'there' })
})
