import type { Report } from '@/sync/area'
import { downloadChanges, downloadListChanges } from '@/sync/download'
import { noteDownloadsOf } from '@/sync/lastDownloads'
import { noReport, replaceParts, storeChanges } from '@/sync/store'
import type {
  ConstructionEntry, MeasuredValue, StationCheckItem, StationFile, StationTarget, SupervisorLog, SupervisorType,
} from './records'
import { TABLES } from './tables'

const GROUP = 'supervisorLogTime'
/** The user's records are one list. */
const OWN = 'supervisorLog'

/** What the server answers of the user's own records. */
export interface OwnRecords {
  SupervisorLogList: SupervisorLog[]
  ConstructionList: ConstructionEntry[]
  CheckDataList: MeasuredValue[]
}

const filesOf = ({ Attachment }: ConstructionEntry) => (Attachment ? JSON.parse(Attachment) as StationFile[] : [])

function withFiles(entry: ConstructionEntry) {
  const ImgList = filesOf(entry)
  // Videos are fetched when somebody plays them.
  const pictures = ImgList.flatMap(({ FileUrl, category }) => (FileUrl && category !== 'video' ? FileUrl : []))
  return { ...entry, ImgList, pictures }
}

async function storeOwn([answer]: OwnRecords[]): Promise<never[]> {
  const { SupervisorLogList: logs, ConstructionList = [], CheckDataList = [] } = answer ?? {}
  if (!logs?.length) return []
  const records = { owner: 'SupervisorLogID', ids: logs.map(({ SupervisorLogID }) => SupervisorLogID!) }
  await replaceParts(TABLES.CONSTRUCTIONS, 'SupervisorLogConstructionID', records, ConstructionList.map(withFiles))
  await replaceParts(TABLES.VALUES, 'SupervisorLogCheckDataID', records, CheckDataList)
  await storeChanges(TABLES.LOGS, 'SupervisorLogID')(logs)
  return []
}

/** Brings the records that the user has started or was handed, as far as they have changed. */
export const SupervisorLogSynchronizeMyList = (progress: Report = noReport) => downloadChanges<OwnRecords, never>({
  content: { [OWN]: [OWN] }, action: 'SupervisorLogSynchronizeMyList', group: GROUP, listKey: OWN,
  timeKey: 'UpdateTimeStart', store: storeOwn,
}, progress)

/** The next download brings all of the user's records again. */
export const forgetCopies = () => noteDownloadsOf(GROUP, [OWN], 0)

export interface StationCatalogue {
  SupervisorTypeList: SupervisorType[]
  CheckItemList: StationCheckItem[]
  TargetList: StationTarget[]
}

/** Brings the types with their check items and targets. */
export const SupervisorTypeSyncList = (progress: Report = noReport) => downloadListChanges<StationCatalogue, never>({
  action: 'SupervisorTypeSyncList', list: 'SupervisorType', content: (UpdateTimeStart) => ({ UpdateTimeStart }),
  async store([answer]) {
    if (!answer) return []
    await storeChanges(TABLES.TYPES, 'SupervisorTypeID')(answer.SupervisorTypeList)
    await storeChanges(TABLES.CHECK_ITEMS, 'SupervisorTypeCheckItemID')(answer.CheckItemList)
    await storeChanges(TABLES.TARGETS, 'SupervisorTypeTargetID')(answer.TargetList)
    return []
  },
}, progress)
