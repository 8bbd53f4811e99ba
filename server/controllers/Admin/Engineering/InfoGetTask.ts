import {
  action,
  createPagedResult,
  createPeriodFilter,
  parseTime,
  throwRefusal,
  Reply,
  type SignedCall,
} from '../../../action'
import { compareNewestFirst } from '../../../company/lists'
import { accounts, memberships, organisations } from '../../../company/records'
import { listRightsOfRole } from '../../../company/rights'
import { createCollectionSummary } from '../../../work/collectionSummary'
import {
  collectionTasks,
  collectionUnitKindNames,
  collectionTaskRespondents,
  requirePublishedCollectionTask,
  isCollectionTaskExpired,
  requireAssignedCollectionTask,
  type CollectionTaskPublication,
  publishCollectionTask,
  type StoredCollectionTask,
  collectionTemplates,
} from '../../../work/informationCollection'

export const right = '800148'

const newestFirst = compareNewestFirst(({ CreateTime }: StoredCollectionTask) => CreateTime)

const WAITING = 1
const FILLED = 2
const EXPIRED = 3

/** A submitted task counts as filled even after its deadline. */
const typeOf = (task: StoredCollectionTask, isSubmitted: boolean) =>
  isSubmitted ? FILLED : isCollectionTaskExpired(task) ? EXPIRED : WAITING

export const GetMyPage = action<{ Type: number }>(({ content, store, asker, page }) => {
  const own = store
    .table(collectionTaskRespondents)
    .where({ AccountID: asker.account.ID, OrgID: asker.organisation.id })
  const tasks = own.flatMap(({ InfoGetTaskID, SubmitResult }) => {
    const task = store.table(collectionTasks).get(InfoGetTaskID)
    return task && typeOf(task, SubmitResult === 1) === content.Type ? task : []
  })
  return createPagedResult(tasks.sort(newestFirst), page)
})

export const GetTaskAuthInfo = action<{ InfoGetTaskID: string }>(
  ({ content, store, asker }) => requireAssignedCollectionTask(store, asker, content.InfoGetTaskID).filler.units,
)

interface Followed {
  InfoGetOrgID: string
  EndTimeStart?: string
  EndTimeEnd?: string
}

export const GetInfoGetTaskSubmitPage = action<Followed>(({ content, store, asker, page }) => {
  const { InfoGetOrgID, EndTimeStart, EndTimeEnd } = content
  if (InfoGetOrgID !== asker.organisation.id) throwRefusal('您不属于该组织')
  const isAsked = createPeriodFilter(EndTimeStart, EndTimeEnd)
  const tasks = store
    .table(collectionTasks)
    .where({ InfoGetOrgID })
    .filter(({ EndTime }) => isAsked(EndTime))
  const answer = createPagedResult(tasks.sort(newestFirst), page)
  const count = (InfoGetTaskID: string, SubmitResult: 0 | 1) =>
    store.table(collectionTaskRespondents).where({ InfoGetTaskID, SubmitResult }).length
  return {
    ...answer,
    Items: answer.Items.map((task) => ({
      ...task,
      SubmitCount: count(task.InfoGetTaskID, 1),
      NotSubmitCount: count(task.InfoGetTaskID, 0),
    })),
  }
})

interface AccountFilter {
  InfoGetTaskID: string
  SubmitResult: 0 | 1
}

function accountsOf({ content, store, asker }: SignedCall<AccountFilter>) {
  const { InfoGetTaskID } = requirePublishedCollectionTask(store, asker, content.InfoGetTaskID)
  return store
    .table(collectionTaskRespondents)
    .where({ InfoGetTaskID, SubmitResult: content.SubmitResult })
    .sort((one, other) => other.UpdateTime.localeCompare(one.UpdateTime))
}

export const GetAccountPage = action<AccountFilter>((call) => {
  const answer = createPagedResult(accountsOf(call), call.page)
  return {
    ...answer,
    Items: answer.Items.map(({ UserName, OrgName, UpdateTime }) => ({ UserName, OrgName, UpdateTime })),
  }
})

export const GetAccountCount = action<AccountFilter>((call) => accountsOf(call).length)

export const GetPageReport2 = action<string>(({ content, store, asker, page }) => {
  const { columns, rows } = createCollectionSummary(store, requirePublishedCollectionTask(store, asker, content))
  return new Reply({ PostContent: createPagedResult(rows, page), Callback: columns })
})

/** The people in the user's group who may fill in tasks. */
const colleagues = ({ store, asker }: Pick<SignedCall, 'store' | 'asker'>) =>
  store.whole
    .table(memberships)
    .where({ TopOrgID: asker.organisation.TopOrgID })
    .filter(({ role }) => listRightsOfRole(role).includes(right))

/** The choices on the page where testers publish tasks. */
export const GetPublicationList = action((call) => ({
  templates: call.store.table(collectionTemplates).all(),
  dimensions: Object.entries(collectionUnitKindNames).map(([level, name]) => ({ level: Number(level), name })),
  people: colleagues(call).map(({ AccountID, OrgID }) => ({
    AccountID,
    UserName: call.store.whole.table(accounts).get(AccountID)?.UserName,
    Mobile: call.store.whole.table(accounts).get(AccountID)?.Mobile,
    OrgName: call.store.whole.table(organisations).get(OrgID)?.name,
  })),
}))

export const Publish = action<CollectionTaskPublication & { AccountIDList: string[] }>((call) => {
  const { content, store, asker } = call
  const { InfoGetTaskName, InfoGetTemplateID, FillEimension, EndTime, AccountIDList } = content ?? {}
  if (!String(InfoGetTaskName ?? '').trim()) throwRefusal('请输入任务名称')
  if (!store.table(collectionTemplates).get(InfoGetTemplateID)) throwRefusal('请选择模板')
  if (!(FillEimension in collectionUnitKindNames)) throwRefusal('请选择填报范围')
  if ((parseTime(EndTime) ?? 0) <= Date.now()) throwRefusal('截止时间必须晚于现在')
  const wanted = new Set(Array.isArray(AccountIDList) ? AccountIDList : [])
  const people = colleagues(call).filter(({ AccountID }) => wanted.has(AccountID))
  if (!people.length) throwRefusal('请选择填报人')
  const publisher = { account: asker.account.ID, organisation: asker.organisation }
  return publishCollectionTask(store, publisher, { InfoGetTaskName, InfoGetTemplateID, FillEimension, EndTime }, people)
    .InfoGetTaskID
})
