import type { Transaction } from '@shell'
import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import type { ReportProgress } from '@/sync/area'
import { downloadChanges, downloadListChanges } from '@/sync/download'
import { noteLastDownloadTimes } from '@/sync/lastDownloads'
import type { SlicedLists } from '@/sync/slices'
import { ignoreProgress, createChangedRowsWriter } from '@/sync/store'
import { parseAttachedStationFiles } from './files'
import {
  type ConstructionEntry,
  type MeasuredValue,
  STATION_STATUS,
  type StationCheckItem,
  type StationTarget,
  type SupervisorLog,
  type SupervisorType,
} from './records'
import { STATION_TABLES } from './tables'

const GROUP = 'supervisorLogTime'
/** Stands for all records of the user where downloads expect the id of an owner, such as a project. */
const OWN = 'supervisorLog'

export interface OwnStationRecords {
  SupervisorLogList: SupervisorLog[]
  ConstructionList: ConstructionEntry[]
  CheckDataList: MeasuredValue[]
}

/**
 * Returns the entry with its files, and as `pictures` the addresses of the photos to keep on the phone. Photos are kept
 * only for open records.
 */
function withFiles(entry: ConstructionEntry, isOpen: boolean) {
  const ImgList = parseAttachedStationFiles(entry)
  const pictures = ImgList.flatMap(({ FileUrl, category }) =>
    isOpen && FileUrl && category !== 'video' ? FileUrl : [],
  )
  return { ...entry, ImgList, pictures }
}

/** Deletes the phone's copies of these records, with their verdicts and measured values. */
export async function deleteStationCopies(ids: readonly string[], transaction: Transaction) {
  for (const table of [STATION_TABLES.LOGS, STATION_TABLES.CONSTRUCTIONS, STATION_TABLES.VALUES]) {
    await DBUtils.sql.create(table, ['SupervisorLogID'], null, transaction)
    await DBUtils.sql.delete(table, { SupervisorLogID: ids }, transaction)
  }
}

/**
 * Stores downloaded records, their logs last: a record is listed only once all of it is stored. An incomplete copy
 * would be sent back as if its user had deleted the rest. Returns the addresses of the pictures to keep.
 */
async function storeOwn([answer]: SlicedLists<OwnStationRecords>[]): Promise<string[]> {
  const { SupervisorLogList: logs, ConstructionList: entries, CheckDataList: values } = answer!
  /** Ids of the open records: their pictures are downloaded, too, for work without a network. */
  const open = new Set<string | undefined>()
  await logs?.each(async (rows) => {
    for (const { Status, SupervisorLogID } of rows) if (Status === STATION_STATUS.HANDED_OVER) open.add(SupervisorLogID)
    const ids = rows.map(({ SupervisorLogID }) => SupervisorLogID!)
    await runInTransaction(undefined, (transaction) => deleteStationCopies(ids, transaction))
    return []
  })
  const pictures = await entries?.each(async (rows) => {
    const stored = await createChangedRowsWriter(
      STATION_TABLES.CONSTRUCTIONS,
      'SupervisorLogConstructionID',
    )(rows.map((entry) => withFiles(entry, open.has(entry.SupervisorLogID))))
    return stored.flatMap((entry) => entry.pictures)
  })
  await values?.each(createChangedRowsWriter(STATION_TABLES.VALUES, 'SupervisorLogCheckDataID'))
  await logs?.each(createChangedRowsWriter(STATION_TABLES.LOGS, 'SupervisorLogID'))
  return pictures ?? []
}

/** Downloads the changed records that the user has started, or that were handed over to him. */
export const SupervisorLogSynchronizeMyList = (progress: ReportProgress = ignoreProgress) =>
  downloadChanges<SlicedLists<OwnStationRecords>, string>(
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

/** Makes the next download bring all records of the user again, also unchanged ones. Deletes nothing. */
export const resetStationDownload = () => noteLastDownloadTimes(GROUP, [OWN], 0)

export interface StationCatalogue {
  SupervisorTypeList: SupervisorType[]
  CheckItemList: StationCheckItem[]
  TargetList: StationTarget[]
}

/** Downloads the changed types, check items and targets. */
export const SupervisorTypeSyncList = (progress: ReportProgress = ignoreProgress) =>
  downloadListChanges<SlicedLists<StationCatalogue>, never>(
    {
      action: 'SupervisorTypeSyncList',
      list: 'SupervisorType',
      content: (UpdateTimeStart) => ({ UpdateTimeStart }),
      inSlices: true,
      async store([answer]) {
        const { SupervisorTypeList, CheckItemList, TargetList } = answer!
        await SupervisorTypeList?.each(createChangedRowsWriter(STATION_TABLES.TYPES, 'SupervisorTypeID'))
        await CheckItemList?.each(createChangedRowsWriter(STATION_TABLES.CHECK_ITEMS, 'SupervisorTypeCheckItemID'))
        await TargetList?.each(createChangedRowsWriter(STATION_TABLES.TARGETS, 'SupervisorTypeTargetID'))
        return []
      },
    },
    progress,
  )
