/*
 * Runs three approval forms against the in-memory server with its sample data, and checks that
 * saving a draft again neither repeats nor loses approvers. The samples are filled and extended
 * first, then a login through the real request layer yields the user whose record and token the
 * forms work with. Each test points the mocked route at a draft before it opens a form, and
 * compares what the server's store holds afterwards. The store is shared, so the second test finds
 * the declaration as the first has left it.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { projects } from '../../server/company/records'
import { parameterExtensions } from '../../server/dictionaries/records'
import { fillSamples } from '../../server/samples/fill'
import { Store } from '../../server/store/store'
import { changeCompletions, changeNotices } from '../../server/work/changeOrders'
import { pilingDeclarations } from '../../server/work/piles'
import { findApprovalFlow } from '../../server/work/workflow/flows'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { MemoryServer } from '../../tests/support/memoryServer'
import { EventUtil } from '@/app/events'
import type { UserRecord } from '@/app/permissions'
import { installRequestLayer, post } from '@/app/request'
import type { DocumentForm } from '@/components/approval'
import { useChangeCompletionForm } from '@/components/changeOrders/completionForm'
import { useChangeNoticeForm } from '@/components/changeOrders/noticeForm'
import { storeCurrentProject } from '@/services/projects'
import { APPROVAL_SETTING_IDS } from '@/services/workflow'
import { usePileDeclarationForm } from './PilingApply/parts/declarationForm'

/**
 * One shared object. Tests replace its `query` before opening a form, which then finds the draft
 * by `ID`.
 */
const route = vi.hoisted(() => ({ query: {} }))
vi.mock('vue-router', () => ({ useRoute: () => route }))

const store = new Store()
await fillSamples(store)
const project = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
const { ProID } = project
const DRAFT = { ProID, Status: 1 }
const declaration = store.table(pilingDeclarations).where(DRAFT)[0]!.PilingApplyID

const roles = store.table(parameterExtensions).where({ ParameterID: APPROVAL_SETTING_IDS.ROLES })
// Copies the roles under new ids, so that `put` adds records and leaves those of the site visas in
// place.
store.change(() => {
  // The samples have roles for site visas and declarations only.
  for (const role of roles.filter(({ ItemName }) => ItemName === '现场签证-联系单')) {
    const ParameterExtID = `${role.ParameterExtID} of completions`
    store.table(parameterExtensions).put({ ...role, ParameterExtID, ItemName: '现场签证-完工确认单' })
  }
})

let user: UserRecord
// The order matters: the server and the request layer must be there before `post` can log in, and
// the token comes from that response.
beforeAll(async () => {
  new MemoryServer(store)
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const content = { UserName: '13800000003', Password: 'site2026', TopOrgID: project.TopOrgID }
  const answer = await post<UserRecord>('login', { PostContent: content })
  user = answer.PostContent
  memoryPhone.storage.set('UserToken', JSON.stringify(answer.Msg))
})
beforeEach(() => {
  memoryPhone.storage.set('UserInfo', JSON.stringify(user))
  storeCurrentProject(project)
})

it.each<[string, string, () => { form: Pick<DocumentForm<object>, 'ready' | 'values' | 'saveServerDraft'> }]>([
  [
    'site visa',
    store.table(changeNotices).where({ ...DRAFT, ChangeType: 1 })[0]!.EngineeringContactID,
    () => useChangeNoticeForm(1),
  ],
  [
    'completion',
    store.table(changeCompletions).where({ ...DRAFT, ChangeType: 1 })[0]!.EngineeringCompleteID,
    () => useChangeCompletionForm(1),
  ],
  ['declaration of piles', declaration, usePileDeclarationForm],
])('a draft of a %s that is opened and saved again has each of its approvers once', async (_, ID, open) => {
  route.query = { ID }
  // Reads the store at each call, whereas `people` is taken once before any save. The indexes
  // therefore keep their meaning when the approvers change places.
  const stored = () => findApprovalFlow(store, ID)!.nodes
  const people = stored().map(({ AccountID, AccountName }) => ({ AccountID, AccountName }))

  /**
   * Opens the draft, gives its roles to the people with these indexes in `people`, and saves it. Returns the stored route
   * as such indexes.
   */
  async function save(...places: number[]) {
    // Opens a new form each time, so a save starts from what the server has stored, not from
    // values left in an earlier form.
    const { form } = effectScope().run(open)!
    await vi.waitFor(() => expect(form.ready).toBe(true))
    // Node 0 isn't a role to be filled, so the roles start at node 1. With `save(2, 1)`, node 1
    // gets person 2 and node 2 gets person 1, which is stored as [0, 2, 1].
    for (const [role, place] of places.entries()) Object.assign(form.values.nodes[role + 1]!, people[place])
    await form.saveServerDraft()
    return stored().map(({ AccountID }) => people.findIndex((person) => person.AccountID === AccountID))
  }
  expect(await save(1, 2)).toEqual([0, 1, 2])
  const before = stored()
  // Without places, the draft is saved just as it was loaded. Approvers added a second time would
  // make this list longer than three.
  expect(await save()).toEqual([0, 1, 2])
  // Compares the whole nodes, since equal indexes show only that the accounts are the same.
  expect(stored()).toEqual(before)
  expect(await save(2, 1)).toEqual([0, 2, 1])
})

it('a declaration from which all piles were removed is not submitted', async () => {
  route.query = { ID: declaration }
  const { form, piles } = effectScope().run(usePileDeclarationForm)!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  for (const group of piles.groups.value) for (const pile of group.list) piles.remove(group, pile)
  await form.submit()
  // Looks at the last toast only, as earlier ones may still be in the list.
  expect(memoryPhone.toasts.at(-1)).toBe('请添加桩基验收记录')
})
