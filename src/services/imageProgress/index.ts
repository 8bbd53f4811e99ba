import { pictureAt } from '@/app/objectStorage'
import { action, type Page, paged } from '@/app/request/actions'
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

export interface ReportFilter extends Partial<PointFilter> {
  /** Null: of every point. */
  ReportPointID?: string | null
  ReportPointScheduleID?: string
}

interface Ordered {
  IsDeleted: false
  OrderBy: string
}

const newest = { IsDeleted: false, OrderBy: 'CreateTime desc' } as const
const byNumber = { IsDeleted: false, OrderBy: 'Point asc' } as const

const listSections = action<SectionFilter & Ordered, ContractSection[] | null>('GetPageListPrimaryContractRange')
export const GetPageListPrimaryContractRange = async (wish: SectionFilter) =>
  (await listSections({ ...wish, ...newest })) ?? []

type BarePoint = Omit<ReportPoint, 'ReportPointBuildingList'>

/** A point as it is drawn. */
export type Placed<Point> = Point & { left: number; top: number }

/** One whose place can't be read lies in the corner, where it can be deleted; its number is still taken. */
function placed<Point extends Pick<ReportPoint, 'PointAddress'>>(point: Point): Placed<Point> {
  try {
    const { left, top } = JSON.parse(point.PointAddress) as { left: number; top: number }
    return { ...point, left, top }
  } catch {
    return { ...point, left: 0, top: 0 }
  }
}

const pointsBy = <Point extends BarePoint>(key: 'ReportPointList' | 'ReportPointGetList' | 'ReportPointList2') => {
  const list = action<PointFilter & Ordered, Point[] | null>(key)
  return async (wish: PointFilter) => ((await list({ ...wish, ...byNumber })) ?? []).map(placed)
}

export const ReportPointList = pointsBy<BarePoint>('ReportPointList')
/** Those that cover a building. */
export const ReportPointGetList = pointsBy<BarePoint>('ReportPointGetList')
/** With the buildings that they cover. */
export const ReportPointList2 = pointsBy<ReportPoint>('ReportPointList2')

export const ReportPointCreate2 = action<NewReportPoint[]>('ReportPointCreate2')
export const ReportPointDelete = action<string>('ReportPointDelete')

const listBuildings = action<
  Pick<ReportPoint, 'ProjectID' | 'ContractRangeID'> & Ordered,
  (PointBuilding & { ObjIndex: number })[] | null
>('BuildingList')
export const BuildingList = async (wish: Pick<ReportPoint, 'ProjectID' | 'ContractRangeID'>) =>
  (await listBuildings({ ...wish, IsDeleted: false, OrderBy: 'CreateTime asc' })) ?? []

const loadPicture = action<string, { PicUrl?: string | null } | null>('LoadProjectPic')
/** A drawing, by its id; a section without one has nothing to ask for. */
export const LoadProjectPic = async (id: string) => (id ? loadPicture(id) : null)

const listReports = paged<ReportFilter & Ordered, ListedProgressReport>('ReportPointSchedule')

/** `place`: in the whole list, by which a report without an id is known. */
function shown({ ReportPointScheduleModel: report, ReportPointScheduleImgList }: ListedProgressReport, place: string) {
  const imgs = (ReportPointScheduleImgList ?? []).map(({ ImgUrl }) => {
    const { path: FileUrl, thumb } = pictureAt(ImgUrl)
    return { FileUrl, thumb }
  })
  const ReportPointScheduleID = report.ReportPointScheduleID ?? place
  return { ...report, ReportPointScheduleID, CreateTime: dayText(report.CreateTime), _expand: false, imgs }
}
export type ShownProgressReport = ReturnType<typeof shown>

export async function ReportPointSchedule(wish: ReportFilter, page: Page) {
  const answer = await listReports({ ...wish, ...newest }, page)
  return { ...answer, Items: answer.Items.map((item, index) => shown(item, `${page.PageNumber}-${index}`)) }
}
