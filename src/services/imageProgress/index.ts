import { pictureWithThumbnail } from '@/app/objectStorage'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { dayText } from '@/utils'
import type { ContractSection, ListedProgressReport, NewReportPoint, PointBuilding, ReportPoint } from './records'

export * from './drafts'
export * from './records'
export * from './states'

interface SectionFilter {
  ProID: string
  /** Only sections with these buildings. */
  BuildingIDList?: string[] | null
}

interface PointFilter {
  ContractRangeID: string
  BuildingID?: string | null
}

export interface ProgressReportFilter extends Partial<PointFilter> {
  /** Null for the reports of all points. */
  ReportPointID?: string | null
  ReportPointScheduleID?: string
}

interface Ordered {
  IsDeleted: false
  OrderBy: string
}

const newest = { IsDeleted: false, OrderBy: 'CreateTime desc' } as const
const byNumber = { IsDeleted: false, OrderBy: 'Point asc' } as const

const listSections = serverAction<SectionFilter & Ordered, ContractSection[] | null>('GetPageListPrimaryContractRange')
export const GetPageListPrimaryContractRange = async (wish: SectionFilter) =>
  (await listSections({ ...wish, ...newest })) ?? []

type BarePoint = Omit<ReportPoint, 'ReportPointBuildingList'>

/** A point with its place on the drawing, in percent of width and height. */
export type WithDrawingPlace<Point> = Point & { left: number; top: number }

/**
 * Reads the place of a point. If it is unreadable, puts the point into the top left corner, so that users can delete
 * it.
 */
function placed<Point extends Pick<ReportPoint, 'PointAddress'>>(point: Point): WithDrawingPlace<Point> {
  try {
    const { left, top } = JSON.parse(point.PointAddress) as { left: number; top: number }
    return { ...point, left, top }
  } catch {
    return { ...point, left: 0, top: 0 }
  }
}

const pointsBy = <Point extends BarePoint>(key: 'ReportPointList' | 'ReportPointGetList' | 'ReportPointList2') => {
  const list = serverAction<PointFilter & Ordered, Point[] | null>(key)
  return async (wish: PointFilter) => ((await list({ ...wish, ...byNumber })) ?? []).map(placed)
}

export const ReportPointList = pointsBy<BarePoint>('ReportPointList')
/** Requests the points that cover the building `BuildingID`. */
export const ReportPointGetList = pointsBy<BarePoint>('ReportPointGetList')
/** Requests points, each with the buildings that it covers. */
export const ReportPointList2 = pointsBy<ReportPoint>('ReportPointList2')

export const ReportPointCreate2 = serverAction<NewReportPoint[]>('ReportPointCreate2')
export const ReportPointDelete = serverAction<string>('ReportPointDelete')

const listBuildings = serverAction<
  Pick<ReportPoint, 'ProjectID' | 'ContractRangeID'> & Ordered,
  (PointBuilding & { ObjIndex: number })[] | null
>('BuildingList')
export const BuildingList = async (wish: Pick<ReportPoint, 'ProjectID' | 'ContractRangeID'>) =>
  (await listBuildings({ ...wish, IsDeleted: false, OrderBy: 'CreateTime asc' })) ?? []

const loadPicture = serverAction<string, { PicUrl?: string | null } | null>('LoadProjectPic')
/** Requests a drawing by its id. Returns null for an empty id, which a section without a drawing has. */
export const LoadProjectPic = async (id: string) => (id ? loadPicture(id) : null)

const listReports = pagedAction<ProgressReportFilter & Ordered, ListedProgressReport>('ReportPointSchedule')

/** Prepares a report for the list. `key` is unique in the list, and stands in for a missing id. */
function shown({ ReportPointScheduleModel: report, ReportPointScheduleImgList }: ListedProgressReport, key: string) {
  const imgs = (ReportPointScheduleImgList ?? []).map(({ ImgUrl }) => {
    const { path: FileUrl, thumb } = pictureWithThumbnail(ImgUrl)
    return { FileUrl, thumb }
  })
  const ReportPointScheduleID = report.ReportPointScheduleID ?? key
  return { ...report, ReportPointScheduleID, CreateTime: dayText(report.CreateTime), _expand: false, imgs }
}
export type ShownProgressReport = ReturnType<typeof shown>

export async function ReportPointSchedule(wish: ProgressReportFilter, page: PagingFields) {
  const answer = await listReports({ ...wish, ...newest }, page)
  return { ...answer, Items: answer.Items.map((item, index) => shown(item, `${page.PageNumber}-${index}`)) }
}

/** Finds a report by its id. Searches the newest reports, as some servers ignore the id and return all. */
export async function findProgressReport(id: string): Promise<ShownProgressReport | undefined> {
  const { Items } = await ReportPointSchedule({ ReportPointScheduleID: id }, { PageNumber: 1, PageSize: 50 })
  return Items.find(({ ReportPointScheduleID }) => ReportPointScheduleID === id)
}
