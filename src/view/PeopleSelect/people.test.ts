import * as Vant from 'vant'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { storePeopleRequest, takeChosenPeople } from '@/components/choosePeople'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { PeopleRequest } from '@/services/people'
import { loadPeopleOnPhone } from '@/services/people/stored'
import { storeCurrentProject, type Project } from '@/services/projects'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { downloadPeople, createPeopleSearch } from './online'
import OnlinePeopleSelect from './onlinePeopleSelect.vue'
import PeopleSelect from './peopleSelect.vue'
import { whyPersonNotAllowed } from './request'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const project = { ProID: 'p', OrgID: 'o' } as Project
const staff = (id: string, OrgID = 'o') => ({
  id,
  username: `员工${id}`,
  mphone: '13800000001',
  headimg: '',
  OrgID,
  status: 10,
})
const member = (AccountID: string, OrgType: number, ContractorsID: string, ProID = 'p') => ({
  ParticipantsID: `${AccountID} ${ContractorsID}`,
  AccountID,
  ParticipantsName: `参建${AccountID}`,
  Phone: '139',
  OrgType,
  ContractorsID,
  ProID,
})
const names = (people: readonly { username: string }[]) => people.map(({ username }) => username)

/** The server's responses, by action. */
let answers: Record<string, unknown>

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  storeCurrentProject(project)
  EventUtil.NETWORK.NOW = '1'
  answers = {}
  post
    .mockReset()
    .mockImplementation((key: string) => Promise.resolve({ PostContent: key in answers ? answers[key] : [] }))
})

async function fill() {
  const participants = [member('1', 3, 'u'), member('4', 4, 'v'), member('5', 1, 'u')]
  await DBUtils.tableHandle([staff('1'), staff('2'), staff('3', 'elsewhere')], 't_personnel_company', 'id', true)
  await DBUtils.tableHandle(participants, 't_participants', 'ParticipantsID', true)
}

function open(page: Component) {
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(page).use(Vant)
  app.mount(root)
  onTestFinished(() => {
    app.unmount()
    root.remove()
  })
  return {
    people: () => Array.from(root.querySelectorAll('.words'), ({ textContent }) => textContent?.trim()),
    async tap(text: string) {
      const found = () => Array.from(root.querySelectorAll('button')).find((each) => each.textContent?.trim() === text)
      await vi.waitFor(() => expect(found()).toBeTruthy())
      found()!.click()
    },
  }
}

describe('the people on the phone', () => {
  it.each<[string, PeopleRequest, string[]]>([
    ['of the current project', {}, ['员工1', '员工2', '参建1', '参建4', '参建5']],
    ['of a unit', { searchStr: [null, { ContractorsID: 'u' }] }, ['参建1', '参建5']],
    [
      "without the contractor's side",
      { searchStr: [{ OrgID: 'elsewhere' }, { ProID: 'p' }], NoUser: 'x' },
      ['员工3', '参建1', '参建4'],
    ],
  ])('the phone returns the people %s', async (_, request, expected) => {
    await fill()
    const people = await loadPeopleOnPhone(request, project)
    expect(names(people)).toEqual(expected)
    expect(people.every(({ mphone }) => typeof mphone === 'string')).toBe(true)
    expect(post).not.toHaveBeenCalled()
  })

  it('missing people are downloaded and stored, and a unit without people stays empty', async () => {
    Object.assign(answers, {
      SynchronizeAccountList: [staff('1'), { ...staff('9'), status: 40 }],
      SynchronizeParticipantsList: [member('4', 4, 'v')],
    })
    expect(names(await loadPeopleOnPhone({ searchStr: [null, { ContractorsID: 'empty' }] }, project))).toEqual([])
    expect(post.mock.calls[0]![1]).toMatchObject({ PostContent: { ProjectGuidList: ['p'] } })
    EventUtil.NETWORK.NOW = '0'
    expect(names(await loadPeopleOnPhone({}, project))).toEqual(['参建4'])
    await expect(loadPeopleOnPhone({ searchStr: [{ OrgID: 'o' }] }, project)).rejects.toThrow('no network')
    EventUtil.NETWORK.NOW = '1'
    expect(names(await loadPeopleOnPhone({ searchStr: [{ OrgID: 'o' }] }, project))).toEqual(['员工1'])
  })
})

it('a person who works for two companies is listed once, and is found under both', async () => {
  const [first, second] = ['甲公司', '乙公司']
  await DBUtils.saveRecords('t_contractors', 'ContractorsID', [
    { ContractorsID: 'u', ContractorsName: first, ProID: 'p' },
    { ContractorsID: 'v', ContractorsName: second, ProID: 'p' },
  ])
  const firms = [
    { ...member('1', 1, 'u'), OrgName: first },
    { ...member('1', 4, 'v'), OrgName: second },
  ]
  await DBUtils.tableHandle(firms, 't_participants', 'ParticipantsID', true)
  const { people, tap } = open(PeopleSelect)
  await vi.waitFor(() => expect(people()).toEqual([`参建1${first}`]))
  await tap('参建单位')
  await tap(second)
  await vi.waitFor(() => expect(people()).toEqual([`参建1${second}`]))
})

it('adding a person keeps those chosen before, even if a part of the list could not be loaded', async () => {
  answers.SynchronizeAccountList = [staff('1'), staff('2')]
  answers.SynchronizeParticipantsList = Promise.reject(new Error('no network'))
  const chosen = [
    { id: '2', username: '员工2' },
    { id: '4', username: '参建4' },
  ]
  const checkerValue = chosen.map(({ id }) => id)
  storePeopleRequest('checkbox', { title: '', searchStr: [{ OrgID: 'o' }, { ProID: 'p' }], checkerValue }, chosen)
  const { tap } = open(OnlinePeopleSelect)
  await tap('员工1')
  EventUtil.trigger(EventUtil.ENUMS.MENU_BUTTON)
  expect(names(takeChosenPeople())).toEqual(['员工1', '员工2', '参建4'])
})

describe('the server', () => {
  const page = { PageNumber: 2, PageSize: 20 }

  it.each<[string, PeopleRequest, string, object]>([
    ['all accounts', {}, 'GetPageAccount', { username: '周' }],
    [
      "a contract's parties",
      { coordinationStr: { ProjectID: 'p', OrgID: 'a,b', OrgTypeList: [3, 1] } },
      'GetAccountUnionAllPage',
      { ProjectID: 'p', OrgID: 'a,b', PartyBIDList: ['a', 'b'], OrgTypeList: [3, 1, 5], username: '周' },
    ],
    [
      'all parties unless some are named',
      { coordinationStr: { ProjectID: 'p', OrgTypeList: null } },
      'GetAccountUnionAllPage',
      { ProjectID: 'p', PartyBIDList: [], OrgTypeList: [3, 4, 1, 5], username: '周' },
    ],
    [
      'the owner alone',
      { coordinationStr: { ProjectID: 'x' }, onlyPartyA: true },
      'GetAccountByConditonAccount',
      { OrgType: 3, ProID: 'x', StatusList: [10, 20], username: '周' },
    ],
    [
      "a project's accounts",
      { businessDocking: true, apiCode: 3 },
      'AccountGetProAccountByConditonPage',
      { ProjectID: 'p', UserName: '周' },
    ],
  ])('the server is asked for %s', async (_, request, action, PostContent) => {
    const account = { AccountID: '1', AccountName: '周敏', Phone: '13812345678' }
    answers[action] = { Items: [account], CurrentPage: 2, TotalPages: 2, TotalItems: 21 }
    const { Items } = await createPeopleSearch({ ...request, showPhoneNumber: true }, '')('周', page)
    expect(post).toHaveBeenCalledWith(action, { PostContent, ...page })
    const phoneHideText = request.coordinationStr ? '' : '138****5678'
    expect(Items[0]).toMatchObject({ id: '1', username: '周敏', phoneHideText })
  })

  it('a downloaded list is reduced to the people of the unit', async () => {
    const gone = { ...member('6', 4, 'v'), IsDeleted: true }
    answers.SynchronizeParticipantsList = [member('4', 4, 'v'), member('5', 1, 'u'), gone]
    expect(names(await downloadPeople([null, { ProID: 'p', ContractorsID: 'v' }], {}))).toEqual(['参建4'])
  })

  it('a list that is missing in the response counts as empty', async () => {
    Object.assign(answers, {
      SynchronizeAccountList: null,
      SynchronizeParticipantsList: [member('4', 4, 'v')],
      SynchronizeDepartmentAccountList: null,
      GetPageAccount: { Items: null, CurrentPage: 1, TotalPages: 0, TotalItems: 0 },
    })
    const conditions: PeopleRequest['searchStr'] = [{ OrgID: 'o' }, { ProID: 'p' }, { DesignInspectionBatchID: 'b' }]
    expect(names(await downloadPeople(conditions, {}))).toEqual(['参建4'])
    expect((await createPeopleSearch({}, '')('', page)).Items).toEqual([])
  })
})

it('a person who may not be chosen is refused with the reason', () => {
  NativeUtil.storage('UserInfo', { ID: 'me' })
  const reasons = [{ noCreater: true }, { NoUser: 'me' }, { NoUser: true }, {}].map((request) =>
    whyPersonNotAllowed({ id: 'me', username: '' }, request),
  )
  expect(reasons).toEqual(['不可以选择与创建人相同人员', '验收人与创建人不可以相同', '', ''])
})
