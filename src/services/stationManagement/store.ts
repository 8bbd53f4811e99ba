import type { Transaction } from '@shell'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { releasePhotos } from '@/native/photos/owners'
import { dropCopies, forgetCopies } from './copies'
import type { ConstructionEntry, LocalStation, MeasuredValue, SupervisorLog } from './records'
import { TABLES } from './tables'

/**
 * Keeps the record as a draft (0), or for the next synchronisation (200). Copies are out of date once a newer version
 * waits for the server or has reached it.
 */
export const saveStation = (record: LocalStation): Promise<void> => within(undefined, async (transaction) => {
  await DBUtils.saveRecords(TABLES.LOCAL, 'saveLocalTime', record, transaction)
  const { SupervisorLogID } = record.SupervisorLog
  if (record.missionStatus && SupervisorLogID) await dropCopies([SupervisorLogID], transaction)
})

export async function readStation(saveLocalTime: string): Promise<LocalStation | null> {
  const [row] = await DBUtils.sql.select<LocalStation>(TABLES.LOCAL, { saveLocalTime })
  return row ?? null
}

/** Takes the record out of the phone, whether it was ever stored or not. */
async function deleteRow(saveLocalTime: string, transaction: Transaction) {
  await DBUtils.sql.create(TABLES.LOCAL, ['saveLocalTime'], null, transaction)
  await DBUtils.sql.delete(TABLES.LOCAL, { saveLocalTime }, transaction)
}

/** The photos and videos of records that have left the phone, unless other work names them, too. */
export const releaseFilesOf = (records: readonly LocalStation[]) => releasePhotos(records
  .flatMap(({ ConstructionList }) => ConstructionList ?? []).flatMap(({ ImgList }) => ImgList ?? [])
  // What the server has is a copy here, which lists go on showing.
  .filter(({ FileUrl }) => !FileUrl))

export const discardDraft = (saveLocalTime: string) =>
  within(undefined, (transaction) => deleteRow(saveLocalTime, transaction))

/** The phone may have given up its copy of the server's record for the draft: then the next download brings it again. */
export async function bringCopyBack({ SupervisorLog: { SupervisorLogID } }: LocalStation) {
  if (SupervisorLogID && !(await readLog(SupervisorLogID))) forgetCopies()
}

export async function deleteDraft(record: LocalStation) {
  await discardDraft(record.saveLocalTime)
  await bringCopyBack(record)
  await releaseFilesOf([record])
}

/** What the phone changes once the server has the record. */
export async function settleSent({ SupervisorLog: { SupervisorLogID } }: LocalStation, transaction: Transaction) {
  if (SupervisorLogID) await dropCopies([SupervisorLogID], transaction)
}

/** Takes a record that has arrived off the phone, but for its files: its user may still keep what he said of its end. */
export const clearRow = (record: LocalStation) => within(undefined, async (transaction) => {
  await deleteRow(record.saveLocalTime, transaction)
  await settleSent(record, transaction)
})

export async function clearSent(record: LocalStation) {
  await clearRow(record)
  await releaseFilesOf([record])
}

async function readLog(SupervisorLogID: string): Promise<SupervisorLog | undefined> {
  const [log] = await DBUtils.sql.select<SupervisorLog>(TABLES.LOGS, { SupervisorLogID })
  return log
}

/** The phone's copy of a record that the server has; null when there is none. */
export async function readCopy(SupervisorLogID: string) {
  const log = await readLog(SupervisorLogID)
  if (!log) return null
  const read = <Row>(table: string) => DBUtils.sql.select<Row>(table, { SupervisorLogID }).catch((): Row[] => [])
  const [ConstructionList, CheckDataList] =
    await Promise.all([read<ConstructionEntry>(TABLES.CONSTRUCTIONS), read<MeasuredValue>(TABLES.VALUES)])
  return { SupervisorLog: log, ConstructionList, CheckDataList, CheckProblemList: [] }
}
