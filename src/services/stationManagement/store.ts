import type { Transaction } from '@shell'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { releasePhotos } from '@/native/photos/owners'
import { localRecords } from '@/sync/localRecords'
import { dropCopies, forgetCopies } from './copies'
import type { ConstructionEntry, LocalStation, MeasuredValue, SupervisorLog } from './records'
import { TABLES } from './tables'

/** The photos and videos that the server hasn't got. What it has is a copy here, which lists go on showing. */
const filesOf = ({ ConstructionList }: LocalStation) =>
  (ConstructionList ?? []).flatMap(({ ImgList }) => ImgList ?? []).filter(({ FileUrl }) => !FileUrl)

const records = localRecords<LocalStation>(TABLES.LOCAL, { photos: filesOf })
export const { read: readStation, drop: discardDraft } = records

/**
 * Keeps the record as a draft (0), or for the next synchronisation (200). Copies are out of date once a newer version
 * waits for the server or has reached it.
 */
export const saveStation = (record: LocalStation): Promise<void> =>
  within(undefined, async (transaction) => {
    await DBUtils.saveRecords(TABLES.LOCAL, 'saveLocalTime', record, transaction)
    const { SupervisorLogID } = record.SupervisorLog
    if (record.missionStatus && SupervisorLogID) await dropCopies([SupervisorLogID], transaction)
  })

/** For records that have left the phone, unless other work names their files, too. */
export const releaseFilesOf = (gone: readonly LocalStation[]) => releasePhotos(gone.flatMap(filesOf))

/** The phone may have given up its copy of the server's record for the draft: then the next download brings it again. */
export async function bringCopyBack({ SupervisorLog: { SupervisorLogID } }: LocalStation) {
  if (SupervisorLogID && !(await readLog(SupervisorLogID))) forgetCopies()
}

export async function deleteDraft(record: LocalStation) {
  // First, since a phone that stops in between would never ask for it again.
  await bringCopyBack(record)
  await records.remove(record)
}

/** What the phone changes once the server has the record. */
export async function settleSent(
  { SupervisorLog: { SupervisorLogID, Version } }: LocalStation,
  transaction: Transaction,
) {
  if (!SupervisorLogID) return
  const [copy] = await DBUtils.sql.select<SupervisorLog>(TABLES.LOGS, { SupervisorLogID }, transaction)
  await dropCopies([SupervisorLogID], transaction)
  // An earlier attempt may have arrived unheard: then a download has brought its version, and the next one wouldn't.
  if (Number(copy?.Version) > Number(Version)) forgetCopies()
}

/** Takes a record that has arrived off the phone. */
export async function clearSent(record: LocalStation) {
  await within(undefined, async (transaction) => {
    const { saveLocalTime } = record
    // It may never have been stored.
    await DBUtils.sql.create(TABLES.LOCAL, ['saveLocalTime'], null, transaction)
    await DBUtils.sql.delete(TABLES.LOCAL, { saveLocalTime }, transaction)
    await settleSent(record, transaction)
  })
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
  const [ConstructionList, CheckDataList] = await Promise.all([
    read<ConstructionEntry>(TABLES.CONSTRUCTIONS),
    read<MeasuredValue>(TABLES.VALUES),
  ])
  return { SupervisorLog: log, ConstructionList, CheckDataList, CheckProblemList: [] }
}
