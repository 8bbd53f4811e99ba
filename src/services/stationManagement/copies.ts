import type { Transaction } from '@shell'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import type { Report } from '@/sync/area'
import { downloadChanges, downloadListChanges } from '@/sync/download'
import { noteDownloadsOf } from '@/sync/lastDownloads'
import type { SlicedLists } from '@/sync/slices'
import { noReport, storeChanges } from '@/sync/store'
import { attachedFiles } from './files'
import {
  type ConstructionEntry,
  type MeasuredValue,
  STATION_STATUS,
  type StationCheckItem,
  type StationTarget,
  type SupervisorLog,
  type SupervisorType,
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

/** `pictures` names those that the phone is to keep. Videos are fetched when somebody plays them. */
function withFiles(entry: ConstructionEntry, isOpen: boolean) {
  const ImgList = attachedFiles(entry)
  const pictures = ImgList.flatMap(({ FileUrl, category }) =>
    isOpen && FileUrl && category !== 'video' ? FileUrl : [],
  )
  return { ...entry, ImgList, pictures }
}

/** Takes the phone's copies of these records away, with all of their parts. */
export async function dropCopies(ids: readonly string[], transaction: Transaction) {
  for (const table of [TABLES.LOGS, TABLES.CONSTRUCTIONS, TABLES.VALUES]) {
    await DBUtils.sql.create(table, ['SupervisorLogID'], null, transaction)
    await DBUtils.sql.delete(table, { SupervisorLogID: ids }, transaction)
  }
}

/**
 * A record is listed only while the phone has all of it. From half a copy it would go back to the server as if its user
 * had taken the rest out. Answers the pictures that the phone is to keep.
 */
async function storeOwn([answer]: SlicedLists<OwnRecords>[]): Promise<string[]> {
  const { SupervisorLogList: logs, ConstructionList: entries, CheckDataList: values } = answer!
  /** Somebody goes on with them, perhaps without a network. Pictures of years of finished ones would fill the phone. */
  const open = new Set<string | undefined>()
  await logs?.each(async (rows) => {
    for (const { Status, SupervisorLogID } of rows) if (Status === STATION_STATUS.HANDED_OVER) open.add(SupervisorLogID)
    const ids = rows.map(({ SupervisorLogID }) => SupervisorLogID!)
    await within(undefined, (transaction) => dropCopies(ids, transaction))
    return []
  })
  const pictures = await entries?.each(async (rows) => {
    const stored = await storeChanges(
      TABLES.CONSTRUCTIONS,
      'SupervisorLogConstructionID',
    )(rows.map((entry) => withFiles(entry, open.has(entry.SupervisorLogID))))
    return stored.flatMap((entry) => entry.pictures)
  })
  await values?.each(storeChanges(TABLES.VALUES, 'SupervisorLogCheckDataID'))
  await logs?.each(storeChanges(TABLES.LOGS, 'SupervisorLogID'))
  return pictures ?? []
}

/** Brings the records that the user has started or was handed, as far as they have changed. */
export const SupervisorLogSynchronizeMyList = (progress: Report = noReport) =>
  downloadChanges<SlicedLists<OwnRecords>, string>(
    {
      content: { [OWN]: [OWN] },
      action: 'SupervisorLogSynchronizeMyList',
      group: GROUP,
      listKey: OWN,
      timeKey: 'UpdateTimeStart',
      inSlices: true,
      store: storeOwn,
    },
    progress,
  )

/** The next download brings all of the user's records again. */
export const forgetCopies = () => noteDownloadsOf(GROUP, [OWN], 0)

export interface StationCatalogue {
  SupervisorTypeList: SupervisorType[]
  CheckItemList: StationCheckItem[]
  TargetList: StationTarget[]
}

/** Brings the types with their check items and targets. */
export const SupervisorTypeSyncList = (progress: Report = noReport) =>
  downloadListChanges<SlicedLists<StationCatalogue>, never>(
    {
      action: 'SupervisorTypeSyncList',
      list: 'SupervisorType',
      content: (UpdateTimeStart) => ({ UpdateTimeStart }),
      inSlices: true,
      async store([answer]) {
        const { SupervisorTypeList, CheckItemList, TargetList } = answer!
        await SupervisorTypeList?.each(storeChanges(TABLES.TYPES, 'SupervisorTypeID'))
        await CheckItemList?.each(storeChanges(TABLES.CHECK_ITEMS, 'SupervisorTypeCheckItemID'))
        await TargetList?.each(storeChanges(TABLES.TARGETS, 'SupervisorTypeTargetID'))
        return []
      },
    },
    progress,
  )
