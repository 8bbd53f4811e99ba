import { ApplicationEx } from '@/app/objectStorage'
import { NativeUtil } from '@/native'
import { formatDate, timeText } from '@/utils'
import { UserError } from '@/utils/userError'
import type { StationFloorOrRoom } from './parts'
import { areStationChecksFinished, problemPlaceInLines } from './progress'
import {
  type ConstructionEntry,
  type LocalStation,
  STATION_STATUS,
  type StationFile,
  type StationRecord,
  type SupervisorLog,
  type SupervisorType,
} from './records'
import { readStationCopy, readStation } from './store'

const MINUTE = 'yyyy-MM-dd hh:mm'

export type ChosenType = Pick<
  SupervisorType,
  'SupervisorTypeID' | 'SupervisorTypeName' | 'ProfessionID' | 'ProfessionName'
>

const nothing: SupervisorLog = {
  SupervisorTypeID: null,
  SupervisorTypeName: null,
  ProfessionID: null,
  ProfessionName: null,
  ProjectID: null,
  ProjectName: null,
  StartTime: null,
  CompleteTime: null,
  BuildingID: null,
  BuildingName: null,
  BuildingUnitID: null,
  BuildingUnitName: null,
  UnitName: null,
  FloorID: null,
  FloorName: null,
  RoomID: null,
  RoomName: null,
  position: null,
  ProjectPicUrl: null,
  ProjectPicTagJson: null,
  Remark: null,
  Status: STATION_STATUS.HANDED_OVER,
  IsCompleted: 0,
  HandoverID: null,
  HandoverName: null,
  ConstructionDescription: null,
  CheckDataDescription: null,
  CheckProblemDescription: null,
}

export const emptyStation = (): StationRecord => ({
  SupervisorLog: { ...nothing, StartTime: formatDate(new Date(), MINUTE) },
  ConstructionList: [],
  CheckDataList: [],
  CheckProblemList: [],
})

/**
 * Fields of the record for a chosen floor or room. Removes the marks: they belong to the plan of the previous place.
 */
export const stationPlaceFields = (part: StationFloorOrRoom) => ({
  BuildingID: part.BuildingID,
  BuildingName: part.BuildingName,
  BuildingUnitID: part.BuildingUnitID || null,
  BuildingUnitName: part.UnitName || null,
  UnitName: part.UnitName || null,
  FloorID: part.FloorID,
  FloorName: part.FloorName,
  RoomID: part.RoomID ?? null,
  RoomName: part.RoomName ?? null,
  position: problemPlaceInLines(part),
  ProjectPicUrl: part.HouseTypePic || part.FloorImg || null,
  ProjectPicTagJson: null,
})

const PLACE = ['BuildingID', 'BuildingUnitID', 'FloorID', 'RoomID', 'ProjectPicUrl'] as const

/** Whether the record already has this place and plan. Then its marks can stay. */
export function isStationAtPlace(log: SupervisorLog, part: StationFloorOrRoom): boolean {
  const place = stationPlaceFields(part)
  return PLACE.every((field) => (log[field] || null) === (place[field] || null))
}

/** Returns the changes that switch the record between completed and open; null if it can't be completed yet. */
export function stationCompletionChanges(log: SupervisorLog): Partial<SupervisorLog> | null {
  const isOn = !log.IsCompleted
  if (
    isOn &&
    !(areStationChecksFinished(log.ConstructionDescription) && areStationChecksFinished(log.CheckDataDescription))
  )
    return null
  return {
    IsCompleted: isOn ? 1 : 0,
    Status: isOn ? STATION_STATUS.COMPLETED : STATION_STATUS.HANDED_OVER,
    HandoverID: null,
    HandoverName: null,
    // Clears the end time of a reopened record, so that the next user doesn't keep the old time.
    ...(!isOn && { CompleteTime: null }),
  }
}

/** Adds the addresses of a photo's copy on the phone, if there is one. A video gets its address on the server. */
async function shownFile(file: StationFile): Promise<StationFile> {
  const { FileUrl = '', category } = file
  const address = ApplicationEx.fillSourceHost(FileUrl)
  if (category === 'video') return { ...file, path: address, source: address }
  const [cached] = await NativeUtil.findImageSource(FileUrl)
  return cached ? { ...file, thumb: cached.thumbnail, path: cached.path, source: cached.path } : file
}

const withFiles = async (entry: ConstructionEntry): Promise<ConstructionEntry> => ({
  ...entry,
  ImgList: await Promise.all((entry.ImgList ?? []).map(shownFile)),
})

/** Converts the times to the format of the form: "yyyy-MM-dd hh:mm". */
const withTimes = (log: SupervisorLog) => ({
  ...log,
  StartTime: timeText(log.StartTime, MINUTE) || null,
  CompleteTime: timeText(log.CompleteTime, MINUTE) || null,
})

export async function loadStationDraft(saveLocalTime: string): Promise<LocalStation> {
  const draft = await readStation(saveLocalTime)
  if (!draft) throw new UserError('草稿已不在手机上')
  return { ...draft, SupervisorLog: withTimes(draft.SupervisorLog) }
}

/** Prepares a log from the server for the form. */
export function toEditableLog(stored: SupervisorLog): SupervisorLog {
  const log = withTimes(stored)
  return { ...log, IsCompleted: log.IsCompleted ? 1 : 0, position: problemPlaceInLines(log) }
}

/** Opens the phone's copy of a record from the server, so that the user can continue it. */
export async function loadStoredStationRecord(SupervisorLogID: string): Promise<StationRecord> {
  const copy = await readStationCopy(SupervisorLogID)
  if (!copy) throw new UserError('手机上没有这条记录，请先同步数据')
  return {
    ...copy,
    SupervisorLog: toEditableLog(copy.SupervisorLog),
    ConstructionList: await Promise.all(copy.ConstructionList.map(withFiles)),
  }
}
