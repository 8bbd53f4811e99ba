import { listAction, pagedAction, type PagingFields, serverAction } from '@/app/request/actions'
import { sortedByCreateTime, groupBy, recordTimeInMs, sortedBy } from '@/utils'
import type {
  AcceptanceLogEntry,
  AcceptanceModel,
  AcceptancePoint,
  AcceptanceSummary,
  PointResultWithPhotos,
  ProcessAcceptanceItem,
  ProcessAcceptanceRecord,
  AcceptanceSiteStatus,
} from './records'
import { AcceptanceSiteStates } from './siteStates'

export * from './chooser'
export * from './form'
export * from './items'
export * from './places'
export * from './records'
export * from './rounds'
export * from './rules'
export * from './siteStates'
export * from './states'
export * from './todos'

/** An application as it is sent, after its photos were uploaded. */
export type SentAcceptance = ProcessAcceptanceRecord & {
  ID: string
  missionStatus: number
  saveLocalTime: string | number
  IsPass: null
  /** The photos as the form held them before the upload. */
  allImgList: object[]
}

export interface AcceptanceVerdict {
  ID: string
  ProcessAcceptanceModel: AcceptanceModel
  IsPass: boolean
  ProcessAcceptancePointList: PointResultWithPhotos[]
  allImgList: object[]
}

export interface AcceptorChange {
  ProID: string
  OrgID: string
  AcceptanceAccountStr: string
  AcceptanceAccountNameStr: string
  CcAccountStr: string
  CcAccountNameStr: string
  ProcessAcceptanceID: string
}

/** The changed acceptance in the response to an action. */
export type ChangedAcceptance = AcceptanceModel & { ProcessAcceptanceID: string; CreateTime: string }

export const GetSingleProcessAcceptance = serverAction<string, ProcessAcceptanceRecord>('GetSingleProcessAcceptance')
export const GetListAcceptancePoint = serverAction<{ ProcessAcceptanceItemID: string }, AcceptancePoint[]>(
  'GetListAcceptancePoint',
)
export const GetListProcessAcceptanceItem = listAction<{ OrderBy: string }, ProcessAcceptanceItem>(
  'GetListProcessAcceptanceItem',
)

export const PACreate = serverAction<SentAcceptance>('PACreate')
export const PAUpdate = serverAction<SentAcceptance, { ProcessAcceptanceModel: ChangedAcceptance } | null>('PAUpdate')
export const PAProcessAccepting = serverAction<AcceptanceVerdict, ChangedAcceptance>('PAProcessAccepting')
export const Abolished = serverAction<string, ChangedAcceptance>('Abolished')
export const ProcessAcceptanceUpdateAccount = serverAction<
  AcceptorChange,
  { ProcessAcceptanceModel: ChangedAcceptance; ProcessAcceptanceLogModel?: AcceptanceLogEntry } | null
>('ProcessAcceptanceUpdateAccount')

interface SiteStatesFilter {
  ProjectGuidList: string[]
  ProcessAcceptanceItemID?: string
  BuildingID?: string
  LastUpdateTime?: null
  IsDeleted?: false
}

const listSiteStates = listAction<
  SiteStatesFilter,
  AcceptanceSiteStatus & { BuildingID: string; ProcessAcceptanceItemName: string }
>('SynchronizeProcessAcceptanceSiteList')

/**
 * Requests the current states of floors and rooms, without those of deleted acceptances: some servers return them, too.
 * Stores nothing, unlike the synchronisation's function of this name.
 */
export const SynchronizeProcessAcceptanceSiteList = async (filter: SiteStatesFilter) =>
  (await listSiteStates(filter)).filter(({ IsDeleted }) => !IsDeleted)

/** Requests the current states of a project's floors and rooms for one process item. */
export const fetchAcceptanceSiteStates = async (ProID: string, ProcessAcceptanceItemID: string) =>
  new AcceptanceSiteStates(
    await SynchronizeProcessAcceptanceSiteList({ ProcessAcceptanceItemID, ProjectGuidList: [ProID], IsDeleted: false }),
  )

const getAcceptancePage = pagedAction<object, AcceptanceSummary>('GetProcessAcceptancePageList')

/** Loads a page of acceptances, without deleted ones: some servers return them, too. */
export async function GetProcessAcceptancePageList(filter: object, page: PagingFields) {
  const found = await getAcceptancePage(filter, page)
  return { ...found, Items: found.Items.filter(({ IsDeleted }) => !IsDeleted) }
}

/** 1: acceptances in which the user has taken a step. 2: acceptances of which he gets a copy. */
export const GetProcessAcceptancePage = pagedAction<1 | 2, AcceptanceSummary>('GetProcessAcceptancePage')
export const GetProcessAcceptanceList = listAction<object, AcceptanceSummary>('GetProcessAcceptanceList')

interface GridFloor {
  FloorID: string
  FloorName: string
  ObjIndex: number
  BuildingID: string
  ProjectID?: string
  /** 1: a standard floor. */
  IsStandrad?: number
}

export interface AcceptanceGridRoom {
  RoomID: string
  RoomName: string
  FloorID: string
  BuildingUnitID: string
}

const getBuilding = serverAction<
  string,
  { Building: object; FloorList?: GridFloor[] | null; RoomList?: AcceptanceGridRoom[] | null }
>('GetBuilding')

export async function GetBuilding(BuildingID: string) {
  const { Building, FloorList, RoomList } = await getBuilding(BuildingID)
  return { Building, FloorList: FloorList ?? [], RoomList: RoomList ?? [] }
}

/** Requests for the acceptance states of a building's floors and rooms. */
export const AcceptanceSummaryService = {
  GetBuilding,
  GetRoom: serverAction<object>('GetRoom'),
  GetListProcessAcceptanceItem,
  SynchronizeProcessAcceptanceSiteList,
  GetProcessAcceptanceList,
}

/** The process items that have no sub-items. */
export function leafProcessItems(items: readonly ProcessAcceptanceItem[]): ProcessAcceptanceItem[] {
  const parents = new Set(items.map(({ ParentProcessAcceptanceItemID }) => ParentProcessAcceptanceItemID))
  return items.filter(({ ProcessAcceptanceItemID }) => !parents.has(ProcessAcceptanceItemID))
}

export interface CheckPointWithResults extends AcceptancePoint {
  entries: PointResultWithPhotos[]
}

/**
 * Reads an acceptance from the server, with the current check points of its process item and the results for each, the
 * oldest first. `log` begins with the newest entry.
 */
export async function fetchProcessAcceptance(ProcessAcceptanceID: string) {
  const answer = await GetSingleProcessAcceptance(ProcessAcceptanceID)
  const record: ProcessAcceptanceRecord = {
    ...answer,
    ProcessAcceptanceSiteList: answer.ProcessAcceptanceSiteList ?? [],
    ProcessAcceptanceSiteLog: answer.ProcessAcceptanceSiteLog ?? [],
    ProcessAcceptancePointList: answer.ProcessAcceptancePointList ?? [],
  }
  const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteLog: log } = record
  const points = await GetListAcceptancePoint({ ProcessAcceptanceItemID: model.ProcessAcceptanceItemID })
  const entries = groupBy(
    sortedBy(record.ProcessAcceptancePointList, ({ ProcessAcceptancePointModel: model }) =>
      recordTimeInMs(model.CreateTime),
    ),
    ({ ProcessAcceptancePointModel }) => ProcessAcceptancePointModel.AcceptancePointID,
  )
  return {
    record,
    model,
    log: sortedByCreateTime(log).reverse(),
    points: sortedByCreateTime(points ?? []).map((point): CheckPointWithResults => ({
      ...point,
      entries: entries.get(point.AcceptancePointID) ?? [],
    })),
  }
}
