import { action, listOf, paged } from '@/app/request/actions'
import { byTime, groupBy, momentOf, sortedBy } from '@/utils'
import type {
  AcceptanceLogEntry,
  AcceptanceModel,
  AcceptancePoint,
  AcceptanceSummary,
  PointEntry,
  ProcessAcceptanceItem,
  ProcessAcceptanceRecord,
  SiteStatus,
} from './records'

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

/** An application as it is sent; its pictures are on the server by then. */
export type SentAcceptance = ProcessAcceptanceRecord & {
  ID: string
  missionStatus: number
  saveLocalTime: string | number
  IsPass: null
  /** The photos as they were taken. */
  allImgList: object[]
}

export interface Verdict {
  ID: string
  ProcessAcceptanceModel: AcceptanceModel
  IsPass: boolean
  ProcessAcceptancePointList: PointEntry[]
  allImgList: object[]
}

export interface HandOver {
  ProID: string
  OrgID: string
  AcceptanceAccountStr: string
  AcceptanceAccountNameStr: string
  CcAccountStr: string
  CcAccountNameStr: string
  ProcessAcceptanceID: string
}

/** As an action answers it; once that has succeeded, nothing depends on the answer. */
export type ChangedAcceptance = AcceptanceModel & { ProcessAcceptanceID: string; CreateTime: string }

export const GetSingleProcessAcceptance = action<string, ProcessAcceptanceRecord>('GetSingleProcessAcceptance')
export const GetListAcceptancePoint = action<{ ProcessAcceptanceItemID: string }, AcceptancePoint[]>(
  'GetListAcceptancePoint',
)
export const GetListProcessAcceptanceItem = listOf<{ OrderBy: string }, ProcessAcceptanceItem>(
  'GetListProcessAcceptanceItem',
)

export const PACreate = action<SentAcceptance>('PACreate')
export const PAUpdate = action<SentAcceptance, { ProcessAcceptanceModel: ChangedAcceptance } | null>('PAUpdate')
export const PAProcessAccepting = action<Verdict, ChangedAcceptance>('PAProcessAccepting')
export const Abolished = action<string, ChangedAcceptance>('Abolished')
export const ProcessAcceptanceUpdateAccount = action<
  HandOver,
  { ProcessAcceptanceModel: ChangedAcceptance; ProcessAcceptanceLogModel?: AcceptanceLogEntry } | null
>('ProcessAcceptanceUpdateAccount')

/** The states of places as they are now; the synchronisation keeps a copy of its own. */
export const SynchronizeProcessAcceptanceSiteList = listOf<
  {
    ProjectGuidList: string[]
    ProcessAcceptanceItemID?: string
    BuildingID?: string
    LastUpdateTime?: null
    IsDeleted?: false
  },
  SiteStatus & { BuildingID: string; ProcessAcceptanceItemName: string }
>('SynchronizeProcessAcceptanceSiteList')

export const GetProcessAcceptancePageList = paged<object, AcceptanceSummary>('GetProcessAcceptancePageList')
/** 1: those on which the user has done his part. 2: those that are copied to him. */
export const GetProcessAcceptancePage = paged<1 | 2, AcceptanceSummary>('GetProcessAcceptancePage')
export const GetProcessAcceptanceList = listOf<object, AcceptanceSummary>('GetProcessAcceptanceList')

interface GridFloor {
  FloorID: string
  FloorName: string
  ObjIndex: number
  BuildingID: string
  ProjectID?: string
  /** 1: a standard floor. */
  IsStandrad?: number
}

export interface GridRoom {
  RoomID: string
  RoomName: string
  FloorID: string
  BuildingUnitID: string
}

const getBuilding = action<string, { Building: object; FloorList?: GridFloor[] | null; RoomList?: GridRoom[] | null }>(
  'GetBuilding',
)

/** A building with its floors and rooms. */
export async function GetBuilding(BuildingID: string) {
  const { Building, FloorList, RoomList } = await getBuilding(BuildingID)
  return { Building, FloorList: FloorList ?? [], RoomList: RoomList ?? [] }
}

/** For pages that show how far a building is. */
export const AcceptanceSummaryService = {
  GetBuilding,
  GetRoom: action<object>('GetRoom'),
  GetListProcessAcceptanceItem,
  SynchronizeProcessAcceptanceSiteList,
  GetProcessAcceptanceList,
}

/** Those below which no other stands. */
export function leafItems(items: readonly ProcessAcceptanceItem[]): ProcessAcceptanceItem[] {
  const parents = new Set(items.map(({ ParentProcessAcceptanceItemID }) => ParentProcessAcceptanceItemID))
  return items.filter(({ ProcessAcceptanceItemID }) => !parents.has(ProcessAcceptanceItemID))
}

export interface PointWithEntries extends AcceptancePoint {
  entries: PointEntry[]
}

/**
 * An acceptance with its check points as they are today, each with the results given on it. Lists that are empty may be
 * missing from the answer.
 */
export async function readAcceptance(ProcessAcceptanceID: string) {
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
    sortedBy(record.ProcessAcceptancePointList, ({ ProcessAcceptancePointModel: model }) => momentOf(model.CreateTime)),
    ({ ProcessAcceptancePointModel }) => ProcessAcceptancePointModel.AcceptancePointID,
  )
  return {
    record,
    model,
    log: byTime(log).reverse(),
    points: byTime(points ?? []).map((point): PointWithEntries => ({
      ...point,
      entries: entries.get(point.AcceptancePointID) ?? [],
    })),
  }
}
