import { pictureAt } from '@/app/objectStorage'
import { refusalOf } from '@/app/request'
import { isBroughtByAttempt, photoName } from '@/native/transfers/onTheWay'
import type { Project } from '@/services/projects'
import { type IdOf, layOver } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'
import { MeasureService } from './measures'
import type { Selection } from './parts'
import { readSubItems } from './planPoints'
import type {
  LocalMeasure,
  MeasureDetail,
  MeasureImage,
  MeasureItem,
  MeasureModel,
  MeasurePhoto,
  MeasureRecord,
  Party,
} from './records'
import { passRate } from './rules'
import { MISSION_STATUS } from '@/sync/missionStatus'

/** Empty as long as nobody has counted. */
export type Count = number | ''

/** A sub-item with what was counted. */
export interface CountedRow extends Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName' | 'Guidelines'> {
  Total: Count
  Burst: Count
  /** From 0 to 1; empty as long as a count is missing. */
  PassRate: number | ''
  /** Of the record that the server has. */
  MeasureDetailID?: string
  MeasureID?: string
}

export interface MeasureValues {
  model: MeasureModel
  rows: CountedRow[]
  photos: MeasurePhoto[]
  saveLocalTime: string | number
  seen?: LocalMeasure['seen']
}

/** Of a row they are one person's. */
export const COUNTS = ['Total', 'Burst', 'PassRate']

export const MOST_POINTS = 500

/** What follows from the counts, after one of them has changed: never more points out of tolerance than measured. */
export function recount(row: CountedRow): void {
  const { Total, Burst } = row
  if (Total === '' || Burst === '') {
    row.PassRate = ''
    return
  }
  row.Burst = Math.min(Burst, Total)
  row.PassRate = passRate({ Total, Burst: row.Burst }) ?? 1
}

/**
 * Takes the counts as they are typed. "20" begins with "2": what a total has lowered on its way is back with its last
 * digit.
 */
export function useCounting() {
  let beside: { row: CountedRow; Burst: Count } | undefined
  return {
    enter(row: CountedRow, field: 'Total' | 'Burst', count: Count) {
      if (field === 'Burst') beside = undefined
      else if (beside?.row !== row) beside = { row, Burst: row.Burst }
      if (beside) row.Burst = beside.Burst
      row[field] = count
      recount(row)
    },
    /** The user has left the field. */
    settle() {
      beside = undefined
    },
  }
}

export const isCounted = ({ PassRate }: Pick<CountedRow, 'PassRate'>) => PassRate !== ''
export const isHalfCounted = (row: CountedRow) => !isCounted(row) && (row.Total !== '' || row.Burst !== '')

/** The record as it is kept and sent; sub-items that nobody measured are no part of it. */
export const localMeasure = ({ model, rows, photos, saveLocalTime, seen }: MeasureValues): LocalMeasure => ({
  MeasureModel: model,
  MeasureDetailList: rows.filter(isCounted).map((row): MeasureDetail => ({
    ...(row.MeasureID && { MeasureID: row.MeasureID }),
    ...(row.MeasureDetailID && { MeasureDetailID: row.MeasureDetailID }),
    MeasureItemID: row.MeasureItemID,
    MeasureItemName: row.MeasureItemName,
    Total: Number(row.Total),
    Burst: Number(row.Burst),
    PassRate: Number(row.PassRate),
  })),
  ImgFileList: photos,
  missionStatus: MISSION_STATUS.DRAFT,
  saveLocalTime,
  ...(seen && { seen }),
})

/** "3#-1-5层-501" */
export const placeTitle = ({ BuildingName, BuildingUnitName, FloorName, RoomName }: Partial<MeasureModel>) =>
  [BuildingName, BuildingUnitName, FloorName && `${FloorName}层`, RoomName].filter(Boolean).join('-')

type Counted = Pick<MeasureDetail, 'Total' | 'Burst' | 'PassRate'>

type SubItem = Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName' | 'Guidelines'>

/** A row without points has no rate, and counts as not measured. A server may leave out the rate of others, too. */
function rowOf({ MeasureItemID, MeasureItemName, Guidelines }: SubItem, known?: Counted): CountedRow {
  const PassRate = known ? (known.PassRate ?? passRate(known)) : null
  const { Total, Burst } = PassRate === null ? {} : (known ?? {})
  return {
    MeasureItemID,
    MeasureItemName,
    Guidelines,
    Total: Total ?? '',
    Burst: Burst ?? '',
    PassRate: PassRate ?? '',
  }
}

const rowsOf = (items: readonly SubItem[], details: readonly MeasureDetail[], withIds = false) =>
  items.map((item) => {
    const known = details.find(({ MeasureItemID }) => MeasureItemID === item.MeasureItemID)
    const { MeasureDetailID, MeasureID } = known ?? {}
    return { ...rowOf(item, known), ...(withIds && known && { MeasureDetailID, MeasureID }) }
  })

/** A photo of the server with what the phone shows of it. */
export const shownImage = (image: MeasureImage): MeasurePhoto & MeasureImage => ({
  ...image,
  ...pictureAt(image.FileUrl),
})

/** What begins with the choice of a part and an item. */
export async function newMeasure(
  { selectRoomArr: part, selectMeasureItem: item }: Selection,
  party: Party,
  project: Project | null,
): Promise<MeasureValues> {
  const model: MeasureModel = {
    MeasureID: null,
    BuildingID: part.BuildingID,
    BuildingName: part.BuildingName,
    BuildingUnitID: part.BuildingUnitID,
    BuildingUnitName: part.UnitName,
    FloorID: part.FloorID,
    FloorName: part.FloorName,
    RoomID: part.RoomID,
    RoomName: part.RoomName,
    MeasureItemID: item.MeasureItemID,
    MeasureItemName: item.MeasureItemName,
    CheckObj: party,
    ProID: project?.ProID ?? '',
    ProName: project?.ProName ?? '',
    PassRate: '',
    Description: '',
  }
  const subItems = await readSubItems(item.MeasureItemID)
  return { model, rows: subItems.map((subItem) => rowOf(subItem)), photos: [], saveLocalTime: Date.now() }
}

export async function valuesOfDraft(draft: LocalMeasure): Promise<MeasureValues> {
  // The form knows no points, and would drop them.
  if (draft.missionStatus) throw new UserError('已存在待上传数据,请先处理')
  const { MeasureModel: model, ImgFileList, saveLocalTime, seen } = draft
  const details = draft.MeasureDetailList ?? []
  const items = await readSubItems(model.MeasureItemID)
  const known = new Set(items.map(({ MeasureItemID }) => MeasureItemID))
  // The phone's list may be older than the draft, or not there yet.
  const others = details.filter(({ MeasureItemID }) => !known.has(MeasureItemID))
  const rows = rowsOf([...items, ...others.map((row) => ({ ...row, Guidelines: '' }))], details)
  return { model, rows, photos: ImgFileList ?? [], saveLocalTime, seen }
}

const joinable = ({ MeasureModel, MeasureDetailList, ImgFileList }: MeasureRecord<MeasurePhoto>) => ({
  MeasureModel,
  MeasureDetailList: MeasureDetailList ?? [],
  ImgFileList: ImgFileList ?? [],
})

type Joinable = ReturnType<typeof joinable>

/**
 * A draft of a stored record, as it is sent: it replaces what its author has changed. What was measured since it was
 * begun, on the plan for one, stays.
 */
export async function overStored(draft: LocalMeasure): Promise<LocalMeasure> {
  const { MeasureID } = draft.MeasureModel
  if (!MeasureID) return draft
  const stored = await MeasureService.GetSingleDetails(MeasureID).catch((error: unknown) => {
    // It was deleted: the draft makes a new one.
    if (refusalOf(error)) return null
    throw error
  })
  if (!stored) return draft
  const idOf: IdOf = (entry) => entry.MeasureItemID ?? photoName(entry)
  const [seen, mine, now] = [draft.seen!, draft, stored].map(joinable) as [Joinable, Joinable, Joinable]
  const kept = new Set(mine.ImgFileList.map(photoName))
  // Its author has taken them away since.
  const removed = now.ImgFileList.filter((photo) => isBroughtByAttempt(photo) && !kept.has(photoName(photo)))
  const base = { ...seen, ImgFileList: [...seen.ImgFileList, ...removed] }
  return { ...draft, ...layOver(base, mine, now, { idOf, together: COUNTS }).value }
}

/** A record of the server with all of its sub-items. */
export async function storedMeasure(MeasureID: string): Promise<MeasureValues> {
  const [items, { MeasureModel, MeasureDetailList, ImgFileList }] = await Promise.all([
    MeasureService.GetListMeasureItem(),
    MeasureService.GetSingleDetails(MeasureID),
  ])
  const subItems = items.filter(({ ParentID }) => ParentID === MeasureModel.MeasureItemID)
  return {
    model: MeasureModel,
    rows: rowsOf(subItems, MeasureDetailList ?? [], true),
    photos: (ImgFileList ?? []).map(shownImage),
    saveLocalTime: Date.now(),
    seen: {
      MeasureModel: { ...MeasureModel },
      // A draft knows no ids of its rows.
      MeasureDetailList: (MeasureDetailList ?? []).map((row) => ({
        ...row,
        MeasureID: undefined,
        MeasureDetailID: undefined,
      })),
      ImgFileList: (ImgFileList ?? []).map(shownImage),
    },
  }
}

/** What a party has measured of an item, in the order of its sub-items. */
export const measuredRows = (
  { MeasureDetailList }: Pick<MeasureRecord, 'MeasureDetailList'>,
  subItems: readonly MeasureItem[],
) =>
  subItems.flatMap(({ MeasureItemID, Guidelines }) => {
    const known = (MeasureDetailList ?? []).find((row) => row.MeasureItemID === MeasureItemID)
    // A server may leave out a count of 0.
    return known ? { ...known, Total: known.Total ?? 0, Burst: known.Burst ?? 0, Guidelines } : []
  })
