import { randomUUID } from 'node:crypto'
import type { ProgressReportFilter } from '../../src/services/imageProgress'
import {
  isSamePointNumber,
  type ListedProgressReport,
  type NewReportPoint,
  withoutLeadingZeros,
  type ReportPoint,
  type SentProgressReport,
  type StoredProgressReport,
} from '../../src/services/imageProgress/records'
import { progressReportStates } from '../../src/services/imageProgress/states'
import { throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { filterRows, isInIdList, pickFields, omitFields } from '../company/lists'
import { performOnce, createCallForRequestPart } from '../company/receipts'
import { buildings, memberships, projects, sampleId, sections } from '../company/records'
import { defineTable } from '../store/table'
import { parsePlanPlace } from './planPlaces'
import { sendMessage } from './tasks'

export interface StoredReportPoint extends ReportPoint {
  /**
   * Account and key of the request that added the point. When the request is sent again, its points replace the first
   * ones.
   */
  sentWith?: string
}

export interface StoredImageProgressReport extends StoredProgressReport {
  CreaterID: string
  CreaterName: string
  ImgList: string[]
}

export const reportPoints = defineTable<StoredReportPoint>('reportPoint', 'ReportPointID', { project: 'ProjectID' })
export const imageProgressReports = defineTable<StoredImageProgressReport>('progressReport', 'ReportPointScheduleID', {
  project: 'ProjectID',
})

const RIGHT = '800107'
const MESSAGE = 7

type PointFilter = Partial<Pick<ReportPoint, 'ContractRangeID' | 'ProjectID'>> & { BuildingID?: string | null }

/** The points that match the filter, sorted by their numbers. */
export function findReportPoints({ store }: SignedCall, wish: PointFilter | null): StoredReportPoint[] {
  const { BuildingID, ContractRangeID, ProjectID } = wish ?? {}
  return filterRows(store.table(reportPoints).all(), { ContractRangeID, ProjectID })
    .filter(
      ({ ReportPointBuildingList }) =>
        !BuildingID || ReportPointBuildingList.some((building) => building.BuildingID === BuildingID),
    )
    .sort((one, other) => Number(one.Point) - Number(other.Point))
}

/** Checks a new point, and picks the fields that users may set. */
function describe(
  { store }: SignedCall,
  { Point, PointAddress, ProjectID, ContractRangeID, ReportPointBuildingList }: NewReportPoint,
): NewReportPoint {
  const section = store.table(sections).get(ContractRangeID)
  if (!section || section.ProID !== ProjectID) throwRefusal('该标段不在您的项目中')
  if (!/^\d+$/.test(Point)) throwRefusal('请输入正整数')
  const named = new Set(ReportPointBuildingList.map(({ BuildingID }) => BuildingID))
  const covered = store
    .table(buildings)
    .where({ PrimaryContractRangeID: ContractRangeID })
    .filter(({ BuildingID }) => named.has(BuildingID))
  if (!covered.length) throwRefusal('请选择楼栋')
  return {
    Point,
    PointAddress: JSON.stringify(parsePlanPlace(PointAddress) ?? throwRefusal('上报点位置不正确')),
    ProjectID,
    ContractRangeID,
    ReportPointBuildingList: covered.map(({ BuildingID, BuildingName }) => ({ BuildingID, BuildingName })),
  }
}

export function addReportPoints(call: SignedCall, wishes: NewReportPoint[]): void {
  call.asker.requireRight(RIGHT)
  const table = call.store.table(reportPoints)
  const sentWith = `${call.asker.account.ID} ${call.resendKey ?? randomUUID()}`
  // A repeated request replaces the points of its first attempt: the user may have changed them since.
  for (const { ReportPointID } of table.where({ sentWith })) table.remove(ReportPointID)
  for (const wish of wishes) {
    const point = describe(call, { ...wish, Point: String(wish.Point) })
    const { ContractRangeID, Point } = point
    if (table.where({ ContractRangeID }).some((known) => isSamePointNumber(known.Point, Point)))
      throwRefusal(`上报点${Point}已存在`)
    table.put({
      ...point,
      ReportPointID: sampleId(`point ${sentWith} ${ContractRangeID} ${withoutLeadingZeros(Point)}`),
      sentWith,
    })
  }
}

/** Deleting a missing point is no error: the phone may repeat a request whose response was lost. */
export function deleteReportPoint(call: SignedCall, id: string): void {
  call.asker.requireRight(RIGHT)
  call.store.table(reportPoints).remove(id)
}

type Spot = Pick<
  StoredImageProgressReport,
  'ProjectID' | 'ContractRangeID' | 'ReportPointID' | 'Point' | 'BuildingIDStr' | 'BuildingNameStr'
>

function spotOf({ store }: SignedCall, { ReportPointID, ContractRangeID }: SentProgressReport): Spot {
  const point = store.table(reportPoints).get(ReportPointID ?? '')
  if (!point || point.ContractRangeID !== ContractRangeID) throwRefusal('该上报点已被删除，请重新选择')
  const names = point.ReportPointBuildingList
  return {
    ProjectID: point.ProjectID,
    ContractRangeID,
    ReportPointID,
    Point: point.Point,
    BuildingIDStr: names.map(({ BuildingID }) => BuildingID).join(),
    BuildingNameStr: names.map(({ BuildingName }) => BuildingName).join(),
  }
}

function contentOf({ Status, Remark, ImgList }: SentProgressReport) {
  if (!ImgList?.length) throwRefusal('至少需要一张照片')
  // A single invalid address would empty the list on every phone.
  if (!ImgList.every((address) => address && typeof address === 'string')) throwRefusal('照片格式不正确')
  if (!progressReportStates[Number(Status)]) throwRefusal('请选择进度状态')
  if (!Remark.trim()) throwRefusal('请输入进度描述')
  return { Status: Number(Status), Remark, ImgList }
}

/** The people who get a copy. Leaves out accounts from outside the group and its firms. */
const copiedOf = ({ store, asker }: SignedCall, { AcccountList }: SentProgressReport) =>
  (AcccountList ?? [])
    .filter(
      ({ ID }) => store.whole.table(memberships).where({ AccountID: ID, TopOrgID: asker.organisation.TopOrgID }).length,
    )
    .map((person) => pickFields(person, 'ID', 'string1'))

export function notifyReportCopies(call: Pick<SignedCall, 'store'>, report: StoredImageProgressReport, time?: number) {
  const place = call.store.table(projects).get(report.ProjectID)!
  for (const { ID } of report.AcccountList) {
    sendMessage(call.store, ID, {
      record: report.ReportPointScheduleID,
      place,
      title: '形象进度上报',
      text: `${report.BuildingNameStr} ${report.Remark}`,
      code: MESSAGE,
      time,
    })
  }
}

/** `index`: the report's position in a request with several reports. */
export function saveProgressReport(call: SignedCall, wish: SentProgressReport, index = 0): string {
  call.asker.requireRight(RIGHT)
  const table = call.store.table(imageProgressReports)
  return performOnce(
    createCallForRequestPart(call, wish, index),
    'progress report',
    () => {
      const { account } = call.asker
      const made = table.put({
        ...spotOf(call, wish),
        ...contentOf(wish),
        AcccountList: copiedOf(call, wish),
        ReportPointScheduleID: randomUUID(),
        CreaterID: account.ID,
        CreaterName: account.UserName,
        CreateTime: timeWithSlashes(),
      })
      notifyReportCopies(call, made)
      return made.ReportPointScheduleID
    },
    {
      correct(id) {
        // Doesn't check an unchanged point again: it may have been deleted since the first attempt.
        const spot = table.get(id)?.ReportPointID === wish.ReportPointID ? {} : spotOf(call, wish)
        notifyReportCopies(call, table.update(id, { ...spot, ...contentOf(wish), AcccountList: copiedOf(call, wish) }))
      },
    },
  )
}

/** The reports that match the filter, newest first. */
export function findProgressReports(
  { store }: SignedCall,
  wish: ProgressReportFilter | null,
): StoredImageProgressReport[] {
  const { BuildingID, ...equal } = wish ?? {}
  const reports = store
    .table(imageProgressReports)
    .all()
    .reverse()
    .filter(({ BuildingIDStr }) => !BuildingID || isInIdList(BuildingIDStr, BuildingID))
  return filterRows(reports, { ...equal, OrderBy: 'CreateTime desc' })
}

export const createListedProgressReport = (stored: StoredImageProgressReport): ListedProgressReport => ({
  ReportPointScheduleModel: omitFields(stored, 'ImgList'),
  ReportPointScheduleImgList: stored.ImgList.map((ImgUrl) => ({ ImgUrl })),
})
