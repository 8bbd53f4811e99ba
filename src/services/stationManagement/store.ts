import type { Transaction } from '@shell'
import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import { deleteUnusedPhotoFiles } from '@/native/photos/owners'
import { createLocalRecordStore } from '@/sync/localRecords'
import { deleteStationCopies, resetStationDownload } from './copies'
import type { ConstructionEntry, LocalStation, MeasuredValue, SupervisorLog } from './records'
import { STATION_TABLES } from './tables'

/** The photos and videos that were added on this phone. Those from the server have a `FileUrl`. */
const filesOf = ({ ConstructionList }: LocalStation) =>
  (ConstructionList ?? []).flatMap(({ ImgList }) => ImgList ?? []).filter(({ FileUrl }) => !FileUrl)

const records = createLocalRecordStore<LocalStation>(STATION_TABLES.LOCAL, { photos: filesOf })
export const { read: readStation, drop: discardStationDraft } = records

/**
 * Saves the record as a draft, or for the next synchronisation, depending on its `missionStatus`. A waiting record
 * replaces the phone's copy of the server's older version.
 */
export const saveStation = (record: LocalStation): Promise<void> =>
  runInTransaction(undefined, async (transaction) => {
    await DBUtils.saveRecords(STATION_TABLES.LOCAL, 'saveLocalTime', record, transaction)
    const { SupervisorLogID } = record.SupervisorLog
    if (record.missionStatus && SupervisorLogID) await deleteStationCopies([SupervisorLogID], transaction)
  })

/** Deletes the files of records that were sent or deleted, unless other unsent work still needs them. */
export const deleteUnusedStationFiles = (gone: readonly LocalStation[]) => deleteUnusedPhotoFiles(gone.flatMap(filesOf))

/** If the phone has no copy of the server's record any more, makes the next download bring it again. */
export async function resetDownloadIfStationCopyMissing({ SupervisorLog: { SupervisorLogID } }: LocalStation) {
  if (SupervisorLogID && !(await readLog(SupervisorLogID))) resetStationDownload()
}

export async function deleteStationDraft(record: LocalStation) {
  // Before the draft is deleted: if the phone stops in between, the copy is still downloaded again.
  await resetDownloadIfStationCopyMissing(record)
  await records.remove(record)
}

/** Deletes the outdated copy of a record that the server has just accepted. */
export async function deleteOutdatedStationCopy(
  { SupervisorLog: { SupervisorLogID }, knownVersions }: LocalStation,
  transaction: Transaction,
) {
  if (!SupervisorLogID) return
  const [copy] = await DBUtils.sql.select<SupervisorLog>(STATION_TABLES.LOGS, { SupervisorLogID }, transaction)
  await deleteStationCopies([SupervisorLogID], transaction)
  // The deleted copy may already hold this change, if the response to an earlier attempt got lost: the next download
  // must bring it again.
  if (copy && knownVersions?.length !== 1) resetStationDownload()
}

/** Deletes a record from the phone after the server has accepted it. */
export async function deleteSentStation(record: LocalStation) {
  await runInTransaction(undefined, async (transaction) => {
    const { saveLocalTime } = record
    // Creates the table first: this record may never have been stored.
    await DBUtils.sql.create(STATION_TABLES.LOCAL, ['saveLocalTime'], null, transaction)
    await DBUtils.sql.delete(STATION_TABLES.LOCAL, { saveLocalTime }, transaction)
    await deleteOutdatedStationCopy(record, transaction)
  })
  await deleteUnusedStationFiles([record])
}

async function readLog(SupervisorLogID: string): Promise<SupervisorLog | undefined> {
  const [log] = await DBUtils.sql.select<SupervisorLog>(STATION_TABLES.LOGS, { SupervisorLogID })
  return log
}

/** Reads the phone's copy of a record from the server; null if there is none. */
export async function readStationCopy(SupervisorLogID: string) {
  const log = await readLog(SupervisorLogID)
  if (!log) return null
  const read = <Row>(table: string) => DBUtils.sql.select<Row>(table, { SupervisorLogID }).catch((): Row[] => [])
  const [ConstructionList, CheckDataList] = await Promise.all([
    read<ConstructionEntry>(STATION_TABLES.CONSTRUCTIONS),
    read<MeasuredValue>(STATION_TABLES.VALUES),
  ])
  return { SupervisorLog: log, ConstructionList, CheckDataList, CheckProblemList: [] }
}
