import { progressReportStates } from '../../src/services/imageProgress/states'
import { type Building, buildings, sampleId, sections, type PrimaryContractRange } from '../company/records'
import { type PhotoSubject, sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithSlashes } from '../times'
import { imageProgressReports, reportPoints, type StoredReportPoint, notifyReportCopies } from '../work/imageProgress'
import { concretedAt, isHandedOver } from './parts/growth'
import { byMobile, type Site, sitesOf } from './parts/sites'

const [NORMAL, LATE] = Object.keys(progressReportStates).map(Number) as [number, number]

/** The project whose drawing shows no report points. */
const WITHOUT_POINTS = '湖畔中心'

const subjects: PhotoSubject[] = ['rebar', 'opening', 'mended']

/** The position of a building on the drawing, in percent. */
const placeOf = (index: number) => ({ left: 19.625 + (index % 3) * 30, top: 23.5 + Math.floor((index % 6) / 3) * 42 })

function addPoint(
  store: Store,
  section: PrimaryContractRange,
  Point: string,
  place: object,
  covered: readonly Building[],
) {
  return store.table(reportPoints).put({
    ReportPointID: sampleId(`report point ${section.PrimaryContractRangeID} ${Point}`),
    Point,
    PointAddress: JSON.stringify(place),
    ProjectID: section.ProID,
    ContractRangeID: section.PrimaryContractRangeID,
    ReportPointBuildingList: covered.map(({ BuildingID, BuildingName }) => ({ BuildingID, BuildingName })),
  })
}

/** What a report says about a building: how many storeys were concreted at this time. */
function progressText(ProName: string, building: Building, time: number) {
  const { BuildingName, FloorCount } = building
  const storeys = Array.from({ length: FloorCount }, (_, index) => concretedAt(ProName, building, index + 1))
  const count = storeys.filter((concreted) => concreted <= time).length
  return `${BuildingName}主体结构${count < FloorCount ? `已完成${count}层，共${FloorCount}层` : '已封顶，正在装修'}；`
}

function addReport(store: Store, { project, builders, engineers }: Site, point: StoredReportPoint, number: number) {
  const { ReportPointID, Point, ProjectID, ContractRangeID } = point
  const covered = point.ReportPointBuildingList.map(({ BuildingID }) => store.table(buildings).get(BuildingID)!)
  const author = byMobile(store, builders, '13800000003')
  const reader = byMobile(store, engineers, '13800000001')
  const time = Date.now() - number * 4 * DAY - (1 + Number(Point)) * HOUR
  const isCopied = number === 0 && reader
  return store.table(imageProgressReports).put({
    ReportPointScheduleID: sampleId(`progress report ${ReportPointID} ${number}`),
    ProjectID,
    ContractRangeID,
    ReportPointID,
    Point,
    BuildingIDStr: covered.map(({ BuildingID }) => BuildingID).join(),
    BuildingNameStr: covered.map(({ BuildingName }) => BuildingName).join(),
    Status: number % 4 === 1 ? LATE : NORMAL,
    Remark: covered.map((building) => progressText(project.ProName, building, time)).join(''),
    AcccountList: isCopied ? [{ string1: reader.UserName, ID: reader.ID }] : [],
    ImgList: subjects
      .slice(0, 1 + (number % 3))
      .map((subject, index) => sitePhotoAddress(subject, 60 + number + index)),
    CreaterID: author?.ID ?? '',
    CreaterName: author?.UserName ?? '',
    CreateTime: timeWithSlashes(time),
  })
}

/** Adds a report point at each unfinished building of the section and one for the first two together, with their reports. */
function addSection(store: Store, site: Site, section: PrimaryContractRange) {
  const covered = store
    .table(buildings)
    .where({ PrimaryContractRangeID: section.PrimaryContractRangeID })
    .filter((building) => !isHandedOver(site.project.ProName, building))
  const points = covered.map((building, index) =>
    addPoint(store, section, String(index + 1), placeOf(index), [building]),
  )
  if (covered.length > 1) points.push(addPoint(store, section, '10', { left: 34.5, top: 40 }, covered.slice(0, 2)))
  for (let number = 6; number >= 0; number--) {
    for (const point of points) {
      const report = addReport(store, site, point, number)
      if (report.AcccountList.length && point === points[0])
        notifyReportCopies({ store }, report, Date.now() - 2 * HOUR)
    }
  }
  if (site.project.ProName !== WITHOUT_POINTS) return
  // Removes only the points. Their reports stay.
  for (const { ReportPointID } of points) store.table(reportPoints).remove(ReportPointID)
}

export function fill(store: Store): void {
  for (const site of sitesOf(store)) {
    const [first] = store.table(sections).where({ ProID: site.project.ProID })
    if (first) addSection(store, site, first)
  }
}

/** Adds 300 report points to the drawing of one section, and 20,000 reports. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const [section] = store.table(sections).where({ ProID: site?.project.ProID })
  if (!site || !section) return
  const covered = store.table(buildings).where({ PrimaryContractRangeID: section.PrimaryContractRangeID })
  const points = Array.from({ length: 300 }, (_, index) =>
    addPoint(
      store,
      section,
      String(100 + index),
      { left: 3 + (index % 20) * 4.9, top: 4 + Math.floor(index / 20) * 6.5 },
      covered.slice(0, 1),
    ),
  )
  for (let number = 0; number < 20_000; number++) addReport(store, site, points[number % points.length]!, 7 + number)
}
