import { pictureWithThumbnail } from '@/app/objectStorage'
import type { Project } from '@/services/projects'
import { UserError } from '@/utils/userError'
import { MeasureService } from './measures'
import type { MeasureSelection } from './parts'
import { readMeasureSubItems } from './planPoints'
import type {
  LocalMeasure,
  MeasureDetail,
  MeasureImage,
  MeasureItem,
  MeasureModel,
  MeasurePhoto,
  MeasureRecord,
  MeasuringParty,
} from './records'
import { passRate } from './rules'
import { MISSION_STATUS } from '@/sync/missionStatus'

/** Number of points; "" if none is entered. */
export type Count = number | ''

/** A sub-item with its measured points: all of them (`Total`), and those out of tolerance (`Burst`). */
export interface CountedSubItem extends Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName' | 'Guidelines'> {
  Total: Count
  Burst: Count
  /** From 0 to 1; "" while a count is missing. */
  PassRate: number | ''
  /** This id and `MeasureID` are set only if the form was opened on a record of the server. */
  MeasureDetailID?: string
  MeasureID?: string
}

export interface MeasureFormValues {
  model: MeasureModel
  rows: CountedSubItem[]
  photos: MeasurePhoto[]
  saveLocalTime: string | number
  seen?: LocalMeasure['seen']
}

export const MAX_MEASURED_POINTS = 500

/** Updates the pass rate after a count has changed. Lowers `Burst` if it exceeds `Total`. */
export function updatePassRate(row: CountedSubItem): void {
  const { Total, Burst } = row
  if (Total === '' || Burst === '') {
    row.PassRate = ''
    return
  }
  row.Burst = Math.min(Burst, Total)
  row.PassRate = passRate({ Total, Burst: row.Burst }) ?? 1
}

/**
 * Applies counts to a row while the user types them. When he types the total "20", the "2" lowers `Burst` to 2, and the
 * "0" restores the earlier `Burst`.
 */
export function usePointCountEntry() {
  let enteredBurst: { row: CountedSubItem; Burst: Count } | undefined
  return {
    enter(row: CountedSubItem, field: 'Total' | 'Burst', count: Count) {
      if (field === 'Burst') enteredBurst = undefined
      else if (enteredBurst?.row !== row) enteredBurst = { row, Burst: row.Burst }
      if (enteredBurst) row.Burst = enteredBurst.Burst
      row[field] = count
      updatePassRate(row)
    },
    /** Must be called when the user leaves the field, so that later entries don't restore the earlier `Burst`. */
    settle() {
      enteredBurst = undefined
    },
  }
}

export const hasPointCounts = ({ PassRate }: Pick<CountedSubItem, 'PassRate'>) => PassRate !== ''
export const hasIncompletePointCounts = (row: CountedSubItem) =>
  !hasPointCounts(row) && (row.Total !== '' || row.Burst !== '')

/** Turns the form's values into the record to store or send. Only drafts have sub-items that lack a count. */
export const toLocalMeasure = ({ model, rows, photos, saveLocalTime, seen }: MeasureFormValues): LocalMeasure => ({
  MeasureModel: model,
  MeasureDetailList: rows.filter(hasPointCounts).map((row): MeasureDetail => ({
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
  ...(rows.some(hasIncompletePointCounts) && {
    begun: rows
      .filter(hasIncompletePointCounts)
      .map(({ MeasureItemID, Total, Burst }) => ({ MeasureItemID, Total, Burst })),
  }),
})

/** For example "3#-1-5层-501". */
export const measuredPlaceTitle = ({ BuildingName, BuildingUnitName, FloorName, RoomName }: Partial<MeasureModel>) =>
  [BuildingName, BuildingUnitName, FloorName && `${FloorName}层`, RoomName].filter(Boolean).join('-')

type Counted = Pick<MeasureDetail, 'Total' | 'Burst' | 'PassRate'>

type SubItem = Pick<MeasureItem, 'MeasureItemID' | 'MeasureItemName' | 'Guidelines'>

/** Calculates the pass rate if the server has left it out. Without any pass rate the row stays empty. */
function rowOf({ MeasureItemID, MeasureItemName, Guidelines }: SubItem, counts?: Counted): CountedSubItem {
  const PassRate = counts ? (counts.PassRate ?? passRate(counts)) : null
  const { Total, Burst } = PassRate === null ? {} : (counts ?? {})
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
    const detail = details.find(({ MeasureItemID }) => MeasureItemID === item.MeasureItemID)
    const { MeasureDetailID, MeasureID } = detail ?? {}
    return { ...rowOf(item, detail), ...(withIds && detail && { MeasureDetailID, MeasureID }) }
  })

/** Adds the addresses at which the phone finds the photo and its thumbnail. */
export const withMeasurePhotoAddresses = (image: MeasureImage): MeasurePhoto & MeasureImage => ({
  ...image,
  ...pictureWithThumbnail(image.FileUrl),
})

/** Values of a new form, for the floor or room and the item that the user has chosen. */
export async function createMeasureFormValues(
  { selectRoomArr: part, selectMeasureItem: item }: MeasureSelection,
  party: MeasuringParty,
  project: Project | null,
): Promise<MeasureFormValues> {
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
  const subItems = await readMeasureSubItems(item.MeasureItemID)
  return { model, rows: subItems.map((subItem) => rowOf(subItem)), photos: [], saveLocalTime: Date.now() }
}

export async function measureFormValuesOfDraft(draft: LocalMeasure): Promise<MeasureFormValues> {
  // A record that waits to be sent may have points of a plan. This form would drop them.
  if (draft.missionStatus) throw new UserError('已存在待上传数据,请先处理')
  const { MeasureModel: model, ImgFileList, saveLocalTime, seen, begun } = draft
  const details = draft.MeasureDetailList ?? []
  const items = await readMeasureSubItems(model.MeasureItemID)
  const itemIds = new Set(items.map(({ MeasureItemID }) => MeasureItemID))
  // Sub-items of the draft that are missing in the phone's list: the form shows them, too.
  const others = details.filter(({ MeasureItemID }) => !itemIds.has(MeasureItemID))
  const rows = rowsOf([...items, ...others.map((row) => ({ ...row, Guidelines: '' }))], details).map((row) => ({
    ...row,
    ...begun?.find(({ MeasureItemID }) => MeasureItemID === row.MeasureItemID),
  }))
  return { model, rows, photos: ImgFileList ?? [], saveLocalTime, seen }
}

/** Reads a record from the server, with a row for every sub-item of its item. */
export async function fetchMeasureFormValues(MeasureID: string): Promise<MeasureFormValues> {
  const [items, record] = await Promise.all([
    MeasureService.GetListMeasureItem(),
    MeasureService.GetSingleDetails(MeasureID),
  ])
  const { MeasureModel, MeasureDetailList, ImgFileList } = record
  const subItems = items.filter(({ ParentID }) => ParentID === MeasureModel.MeasureItemID)
  return {
    model: MeasureModel,
    rows: rowsOf(subItems, MeasureDetailList ?? [], true),
    photos: (ImgFileList ?? []).map(withMeasurePhotoAddresses),
    saveLocalTime: Date.now(),
    seen: {
      ...record,
      MeasureModel: { ...MeasureModel },
      // Removes the ids: the rows of a reopened draft have none, and the comparison would report a change.
      MeasureDetailList: (MeasureDetailList ?? []).map((row) => ({
        ...row,
        MeasureID: undefined,
        MeasureDetailID: undefined,
      })),
      ImgFileList: (ImgFileList ?? []).map(withMeasurePhotoAddresses),
    },
  }
}

/** The measured rows of a record, in the order of the given sub-items, with their guidelines. */
export const measuredSubItemRows = (
  { MeasureDetailList }: Pick<MeasureRecord, 'MeasureDetailList'>,
  subItems: readonly MeasureItem[],
) =>
  subItems.flatMap(({ MeasureItemID, Guidelines }) => {
    const detail = (MeasureDetailList ?? []).find((row) => row.MeasureItemID === MeasureItemID)
    // Some servers leave out a count of 0.
    return detail ? { ...detail, Total: detail.Total ?? 0, Burst: detail.Burst ?? 0, Guidelines } : []
  })
