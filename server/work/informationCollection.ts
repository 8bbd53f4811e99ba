import { randomUUID } from 'node:crypto'
import { collectionUnitKey } from '../../src/services/informationCollection/fill'
import type {
  CollectionTask,
  FillRow,
  SavedFillRow,
  TemplateColumn,
  Unit,
} from '../../src/services/informationCollection/records'
import { projectsOfOrganisation } from '../company/access'
import { omitFields } from '../company/lists'
import {
  accounts,
  buildings,
  type Membership,
  type Organisation,
  organisations,
  type Project,
  sampleId,
  sections,
  NO_ID,
} from '../company/records'
import type { Asker } from '../company/signIns'
import { throwRefusal } from '../envelope'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { timeWithDashes, parseTime } from '../times'
import { CheckStatus, closeTasks, assignTasks, sendMessage, type WorkStep, TaskStatus, userTasks } from './tasks'

export interface CollectionTemplate {
  IGTID: string
  IGTName: string
}

export interface StoredTemplateColumn extends TemplateColumn {
  IGTID: string
}

export interface StoredCollectionTask extends CollectionTask {
  /** The organisation that has published the task and sees all answers. */
  InfoGetOrgID: string
  TopOrgID: string
  CreaterID: string
  CreateTime: string
}

/** A person whom a task asks for information. */
export interface TaskRespondent {
  FillerID: string
  InfoGetTaskID: string
  InfoGetOrgID: string
  AccountID: string
  UserName: string
  OrgID: string
  OrgName: string
  /** The regions, projects, sections or buildings for which the person answers. */
  units: Unit[]
  /** 1 if the answers are submitted and not recalled. */
  SubmitResult: 0 | 1
  UpdateTime: string
  /** Key of the form that was submitted; empty before the first submission. */
  saveLocalTime: string
}

export interface StoredUnitAnswers {
  InfoGetFillID: string
  InfoGetTaskID: string
  InfoGetOrgID: string
  CreaterID: string
  OrgID: string
  ObjIndex: number
  unit: Unit
  IsFill: number
  IsDeleted: number
  Explanation: string
  /** The values, by the ID of their column. */
  answers: Record<string, string | number | null>
}

export const collectionTemplates = defineTable<CollectionTemplate>('infoGetTemplate', 'IGTID', 'all')
export const collectionTemplateColumns = defineTable<StoredTemplateColumn>('infoGetTemplateDetails', 'IGTDSID', 'all')
const fillerID = (task: string, account: string) => `${task} ${account}`
export const collectionTaskRespondents = defineTable<TaskRespondent>(
  'infoGetFiller',
  'FillerID',
  (row, { accountID, organisationID }) =>
    row.InfoGetOrgID === organisationID || (row.AccountID === accountID && row.OrgID === organisationID),
)
export const collectionTasks = defineTable<StoredCollectionTask>(
  'infoGetTask',
  'InfoGetTaskID',
  (row, viewer) =>
    row.InfoGetOrgID === viewer.organisationID ||
    viewer.sees(collectionTaskRespondents, fillerID(row.InfoGetTaskID, viewer.accountID)),
)
export const collectionUnitAnswers = defineTable<StoredUnitAnswers>(
  'infoGetFill',
  'InfoGetFillID',
  (row, { accountID, organisationID }) =>
    row.InfoGetOrgID === organisationID || (row.CreaterID === accountID && row.OrgID === organisationID),
)

const MODULE = 19
const MESSAGE = 51

/** The kinds of units for which a task can ask, by its `FillEimension`. */
export const collectionUnitKindNames = { 1: '区域', 2: '项目', 3: '标段', 4: '楼栋组团' } as const

const regionUnit = ({ RegionOrgID, AreaOrgName }: Project): Unit => ({
  RegionOrgID,
  RegionOrgName: AreaOrgName,
  ParentProjectID: NO_ID,
  ParentProjectName: '',
  ProjectID: NO_ID,
  ProjectName: '',
  BuildingGroupID: NO_ID,
  BuildingGroupName: '',
  ContractRangeID: NO_ID,
  ContractRangeName: '',
})

function projectUnit(project: Project): Unit {
  const { ProID, ProName, ParentProID, ParentProName } = project
  const parent = ParentProID === ProID ? {} : { ParentProjectID: ParentProID, ParentProjectName: ParentProName }
  return { ...regionUnit(project), ...parent, ProjectID: ProID, ProjectName: ProName }
}

/**
 * The parts of a project for which a person answers separately: its sections or buildings, or else the whole project.
 */
function partsOf(store: Store, project: Project, dimension: number): Unit[] {
  const whole = projectUnit(project)
  const parts =
    dimension === 3
      ? store
          .table(sections)
          .where({ ProID: project.ProID })
          .map(({ PrimaryContractRangeID, PrimaryContractRangeName }) => ({
            ...whole,
            ContractRangeID: PrimaryContractRangeID,
            ContractRangeName: PrimaryContractRangeName,
          }))
      : store
          .table(buildings)
          .where({ ProjectID: project.ProID })
          .map(({ BuildingID, BuildingName }) => ({
            ...whole,
            BuildingGroupID: BuildingID,
            BuildingGroupName: BuildingName,
          }))
  return parts.length ? parts : [whole]
}

function unitsOf({ whole: store }: Store, organisation: Organisation, dimension: number): Unit[] {
  const places = projectsOfOrganisation(store, organisation)
  const units = places.flatMap((project) =>
    dimension === 1 ? regionUnit(project) : dimension === 2 ? projectUnit(project) : partsOf(store, project, dimension),
  )
  return [...new Map(units.map((unit) => [collectionUnitKey(unit), unit])).values()]
}

export interface CollectionTaskPublication extends Pick<
  CollectionTask,
  'InfoGetTaskName' | 'InfoGetTemplateID' | 'FillEimension' | 'EndTime'
> {
  InfoGetTaskID?: string
}

const stepOf = (task: StoredCollectionTask, time?: number): Omit<WorkStep, 'next'> => ({
  module: MODULE,
  record: task.InfoGetTaskID,
  place: { TopOrgID: task.TopOrgID },
  title: '信息收集',
  text: task.InfoGetTaskName,
  code: MESSAGE,
  fill: { FillEimension: task.FillEimension, InfoGetTemplateID: task.InfoGetTemplateID },
  time,
  until: parseTime(task.EndTime) ?? undefined,
})

/** Publishes a task that asks people for information. Each of them gets a to-do and a message. */
export function publishCollectionTask(
  store: Store,
  publisher: { account: string; organisation: Organisation },
  publication: CollectionTaskPublication,
  people: readonly Pick<Membership, 'AccountID' | 'OrgID'>[],
  time = Date.now(),
): StoredCollectionTask {
  const { id: InfoGetOrgID, TopOrgID } = publisher.organisation
  const task = store.table(collectionTasks).put({
    InfoGetTaskID: randomUUID(),
    ...publication,
    EndTime: timeWithDashes(parseTime(publication.EndTime) ?? 0),
    InfoGetOrgID,
    TopOrgID,
    CreaterID: publisher.account,
    CreateTime: timeWithDashes(time),
  })
  const { InfoGetTaskID } = task
  for (const { AccountID, OrgID } of people) {
    const organisation = store.whole.table(organisations).get(OrgID)!
    store.table(collectionTaskRespondents).put({
      FillerID: fillerID(InfoGetTaskID, AccountID),
      InfoGetTaskID,
      InfoGetOrgID,
      AccountID,
      OrgID,
      OrgName: organisation.name,
      UserName: store.whole.table(accounts).get(AccountID)?.UserName ?? '',
      saveLocalTime: '',
      SubmitResult: 0,
      units: unitsOf(store, organisation, publication.FillEimension),
      UpdateTime: timeWithDashes(time),
    })
  }
  assignTasks(store, { ...stepOf(task, time), next: people.map(({ AccountID }) => AccountID) })
  return task
}

/** A user with the organisation for which he is signed in. */
export interface PersonInOrganisation {
  account: Pick<Asker['account'], 'ID'>
  organisation: Organisation
}

export const isCollectionTaskExpired = ({ EndTime }: Pick<StoredCollectionTask, 'EndTime'>) =>
  (parseTime(EndTime) ?? Infinity) <= Date.now()

/** Returns the task and what it asks of this person. Throws if he isn't asked. */
export function requireAssignedCollectionTask(
  store: Store,
  { account, organisation }: PersonInOrganisation,
  InfoGetTaskID: string,
) {
  const filler = store.table(collectionTaskRespondents).get(fillerID(InfoGetTaskID, account.ID))
  const task = store.table(collectionTasks).get(InfoGetTaskID)
  if (!task || filler?.OrgID !== organisation.id) throwRefusal('您不在此任务的填报人中')
  return { task, filler }
}

/** Returns a task that the person's organisation has published; throws for any other. */
export function requirePublishedCollectionTask(
  store: Store,
  { organisation }: Pick<PersonInOrganisation, 'organisation'>,
  InfoGetTaskID: string,
) {
  const task = store.table(collectionTasks).get(InfoGetTaskID)
  if (task?.InfoGetOrgID !== organisation.id) throwRefusal('此任务不属于您的组织')
  return task
}

export const findCollectionTemplateColumns = (store: Store, IGTID: string) =>
  store
    .table(collectionTemplateColumns)
    .where({ IGTID })
    .sort((one, other) => one.CreateTime.localeCompare(other.CreateTime))

/**
 * Saves a person's answers to a task, one row for each unit. A repeated request replaces the rows: their IDs are
 * derived from person and unit.
 */
export function submitUnitAnswers(
  store: Store,
  asker: PersonInOrganisation,
  rows: readonly FillRow[],
  key: string,
  time = Date.now(),
): void {
  const [first] = Array.isArray(rows) ? rows : []
  if (!first?.InfoGetFillModel) throwRefusal('请至少填报一个单位')
  const { task, filler } = requireAssignedCollectionTask(store, asker, String(first.InfoGetFillModel.InfoGetTaskID))
  if (filler.SubmitResult && !(key && filler.saveLocalTime === key))
    throwRefusal('您已在其他手机上提交，如需修改请先撤回')
  const units = new Map(filler.units.map((unit) => [collectionUnitKey(unit), unit]))
  const columns = findCollectionTemplateColumns(store, task.InfoGetTemplateID)
  const { InfoGetTaskID, InfoGetOrgID } = task
  rows.forEach(({ InfoGetFillModel: model, InfoGetFillDetailsList }, ObjIndex) => {
    const unit = model && units.get(collectionUnitKey(model))
    if (!unit || model.InfoGetTaskID !== InfoGetTaskID) throwRefusal('提交的单位不在您的填报范围内')
    const [IsFill, IsDeleted] = [Number(Boolean(model.IsFill)), Number(Boolean(model.IsDeleted))]
    const given = new Map((InfoGetFillDetailsList ?? []).map(({ IGTDSID, ColumnValue }) => [IGTDSID, ColumnValue]))
    store.table(collectionUnitAnswers).put({
      InfoGetFillID: sampleId(`fill ${filler.FillerID} ${collectionUnitKey(unit)}`),
      InfoGetTaskID,
      InfoGetOrgID,
      unit,
      ObjIndex,
      IsFill,
      IsDeleted,
      CreaterID: filler.AccountID,
      OrgID: filler.OrgID,
      Explanation: String(model.Explanation ?? ''),
      answers: Object.fromEntries(columns.map(({ IGTDSID }) => [IGTDSID, given.get(IGTDSID) ?? null])),
    })
  })
  store
    .table(collectionTaskRespondents)
    .update(filler.FillerID, { SubmitResult: 1, UpdateTime: timeWithDashes(time), saveLocalTime: key })
  closeTasks(store, { module: MODULE, record: InfoGetTaskID }, filler.AccountID)
}

/** The person gets his to-do back. His answers are kept, so that he can change them. */
export function recallUnitAnswers(store: Store, asker: PersonInOrganisation, InfoGetTaskID: string): void {
  const { task, filler } = requireAssignedCollectionTask(store, asker, InfoGetTaskID)
  // Recalling the answers twice is no error: the user may have done so on another phone.
  if (!filler.SubmitResult) return
  store.table(collectionTaskRespondents).update(filler.FillerID, { SubmitResult: 0, UpdateTime: timeWithDashes() })
  const turn = { BusinessTableID: InfoGetTaskID, ModuleCode: MODULE, AccountID: filler.AccountID } as const
  for (const { UserTaskID } of store.table(userTasks).where(turn)) {
    store.table(userTasks).update(UserTaskID, { Status: TaskStatus.open, CheckStatus: CheckStatus.unread })
  }
  sendMessage(store, filler.AccountID, { ...stepOf(task), title: '信息收集（已撤回，请重新提交）' })
}

/** The answers that a person has saved for a task, in the order in which he has sent them. */
export function readSavedUnitAnswers(
  store: Store,
  { account, organisation }: PersonInOrganisation,
  InfoGetTaskID: string,
): SavedFillRow[] {
  const own = store.table(collectionUnitAnswers).where({ InfoGetTaskID, CreaterID: account.ID, OrgID: organisation.id })
  if (!own.length) return []
  const { task, filler } = requireAssignedCollectionTask(store, { account, organisation }, InfoGetTaskID)
  const columns = findCollectionTemplateColumns(store, task.InfoGetTemplateID)
  return own
    .sort((one, other) => one.ObjIndex - other.ObjIndex)
    .map(({ unit, IsFill, IsDeleted, Explanation, InfoGetFillID, ObjIndex, answers }) => ({
      InfoGetFillModel: { ...unit, InfoGetTaskID, InfoGetFillID, IsFill, IsDeleted, Explanation, ObjIndex },
      InfoGetFillDetailsList: columns
        .filter(({ IGTDSID }) => IGTDSID in answers)
        .map((column, index) => ({
          ...omitFields(column, 'IGTID'),
          ColumnValue: answers[column.IGTDSID] ?? null,
          ID: sampleId(`answer ${InfoGetFillID} ${column.IGTDSID}`),
          ObjIndex: index,
          SubmitResult: filler.SubmitResult,
        })),
    }))
}
