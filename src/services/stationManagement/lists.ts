import { throwIfOffline } from '@/app/online'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { recordTimeInMs, sortedBy } from '@/utils'
import type { LocalStation, CheckProgress, StationRecord, SupervisorLog } from './records'
import { STATION_TABLES } from './tables'

/** The fields of a record that lists need. */
const SHOWN = [
  'SupervisorLogID',
  'SupervisorTypeName',
  'CheckProblemDescription',
  'Status',
  'StartTime',
  'BuildingName',
  'UnitName',
  'FloorName',
  'RoomName',
] as const satisfies readonly (keyof SupervisorLog)[]

type ShownLog = Pick<SupervisorLog, (typeof SHOWN)[number]>

/** A record in a list. `saveLocalTime` and `missionStatus` are set if this phone has an unsent version of it. */
export interface ListedStation extends ShownLog {
  /** Unique in the list. */
  key: string
  saveLocalTime?: string
  missionStatus?: number
}

const fromPhone = ({ SupervisorLog: log, saveLocalTime, missionStatus }: LocalStation): ListedStation => ({
  ...log,
  key: saveLocalTime,
  saveLocalTime,
  missionStatus,
})

/**
 * Row for a record from the server. `own` is the unsent version on this phone: its `missionStatus` and the progress of
 * its problems are shown.
 */
function fromServer(log: ShownLog, own?: LocalStation): ListedStation {
  const key = log.SupervisorLogID!
  if (!own) return { ...log, key }
  const CheckProblemDescription: CheckProgress = own.SupervisorLog.CheckProblemDescription
  return { ...log, key, saveLocalTime: own.saveLocalTime, missionStatus: own.missionStatus, CheckProblemDescription }
}

/** Compares the times as numbers: the server and the phone write them in different formats. */
const latestFirst = (rows: readonly ListedStation[]): ListedStation[] =>
  sortedBy(rows, ({ StartTime }) => -recordTimeInMs(StartTime))

/**
 * Lists each record once: first those that have no id of the server yet, then all others by their start time, latest
 * first.
 */
function listedStations(own: readonly LocalStation[], copies: readonly ShownLog[]): ListedStation[] {
  const isFromServer = ({ SupervisorLog: { SupervisorLogID } }: LocalStation) => Boolean(SupervisorLogID)
  const versions = new Map(own.filter(isFromServer).map((row) => [row.SupervisorLog.SupervisorLogID!, row]))
  const copiedStations = copies.map((log) => {
    const version = versions.get(log.SupervisorLogID!)
    versions.delete(log.SupervisorLogID!)
    return fromServer(log, version)
  })
  // Unsent versions of records that have no copy on the phone: saving a version for sending deletes the copy.
  const others = [...versions.values()].map(fromPhone)
  return [...own.filter((row) => !isFromServer(row)).map(fromPhone), ...latestFirst([...copiedStations, ...others])]
}

/**
 * Reads the phone's copies, the latest first. A user may have thousands: sorting them again is faster in this order.
 */
async function readCopies(): Promise<ShownLog[]> {
  // Adds missing columns: the table has none for a field that the server has left out so far.
  await DBUtils.sql.updateTableColumns(STATION_TABLES.LOGS, [...SHOWN])
  const { rows } = await DBUtils.sql.execute(
    `SELECT ${SHOWN.join()} FROM ${STATION_TABLES.LOGS} ORDER BY StartTime DESC`,
  )
  return DBUtils.DBRowsToArray<ShownLog>(rows)
}

/** Reads all records on the phone for a list. If one of the tables can't be read, returns the records of the other. */
export const readStoredStations = async () =>
  listedStations(
    await DBUtils.sql.select<LocalStation>(STATION_TABLES.LOCAL).catch(() => []),
    await readCopies().catch(() => []),
  )

const getPage = pagedAction<{ ProjectID: string; OrderBy: string }, SupervisorLog>('SupervisorLogGetPage')

export async function SupervisorLogGetPage(ProjectID: string, page: PagingFields) {
  throwIfOffline()
  const answer = await getPage({ ProjectID, OrderBy: 'CreateTime DESC' }, page)
  return { ...answer, Items: answer.Items.map((log) => fromServer(log)) }
}

/** A record in the server's response. Its problems have become check problems, of which only the status is used. */
export type AnsweredStation = Omit<StationRecord, 'CheckProblemList'> & {
  CheckProblemList: { Status: number }[] | null
}

export const SupervisorLogGet = serverAction<string, AnsweredStation>('SupervisorLogGet')
