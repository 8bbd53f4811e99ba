import { throwIfOffline } from '@/app/online'
import { serverAction, type PageFields, pagedAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { timeInMs, sortedBy } from '@/utils'
import type { LocalStation, CheckProgress, StationRecord, SupervisorLog } from './records'
import { STATION_TABLES } from './tables'

/** The fields of a record that a list shows. */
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

/** A record in a list. If this phone has an unsent version, the row also has its key and state. */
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
 * Row for a record from the server. If this phone has an unsent version (`own`), the row shows the state of that
 * version.
 */
function fromServer(log: ShownLog, own?: LocalStation): ListedStation {
  const key = log.SupervisorLogID!
  if (!own) return { ...log, key }
  const CheckProblemDescription: CheckProgress = own.SupervisorLog.CheckProblemDescription
  return { ...log, key, saveLocalTime: own.saveLocalTime, missionStatus: own.missionStatus, CheckProblemDescription }
}

/** Compares the times as numbers: the server and the phone write them in different formats. */
const latestFirst = (rows: readonly ListedStation[]): ListedStation[] =>
  sortedBy(rows, ({ StartTime }) => -timeInMs(StartTime))

/**
 * All records on the phone: first those begun here, then the copies of the user's records on the server, latest first.
 */
function listedStations(own: readonly LocalStation[], copies: readonly ShownLog[]): ListedStation[] {
  const isFromServer = ({ SupervisorLog: { SupervisorLogID } }: LocalStation) => Boolean(SupervisorLogID)
  const versions = new Map(own.filter(isFromServer).map((row) => [row.SupervisorLog.SupervisorLogID!, row]))
  const known = copies.map((log) => {
    const version = versions.get(log.SupervisorLogID!)
    versions.delete(log.SupervisorLogID!)
    return fromServer(log, version)
  })
  // Waiting versions whose copy was deleted when they were saved.
  const others = [...versions.values()].map(fromPhone)
  return [...own.filter((row) => !isFromServer(row)).map(fromPhone), ...latestFirst([...known, ...others])]
}

/** The database sorts the copies: a user may have thousands, and sorting them in the page would block it. */
async function readCopies(): Promise<ShownLog[]> {
  // Adds missing columns: a field that the server has always left out has none.
  await DBUtils.sql.updateTableColumns(STATION_TABLES.LOGS, [...SHOWN])
  const { rows } = await DBUtils.sql.execute(
    `SELECT ${SHOWN.join()} FROM ${STATION_TABLES.LOGS} ORDER BY StartTime DESC`,
  )
  return DBUtils.DBRowsToArray<ShownLog>(rows)
}

/** Reads all records on the phone for a list. If one of the tables can't be read, returns the records of the other. */
export const storedStations = async () =>
  listedStations(
    await DBUtils.sql.select<LocalStation>(STATION_TABLES.LOCAL).catch(() => []),
    await readCopies().catch(() => []),
  )

const getPage = pagedAction<{ ProjectID: string; OrderBy: string }, SupervisorLog>('SupervisorLogGetPage')

export async function SupervisorLogGetPage(ProjectID: string, page: PageFields) {
  throwIfOffline()
  const answer = await getPage({ ProjectID, OrderBy: 'CreateTime DESC' }, page)
  return { ...answer, Items: answer.Items.map((log) => fromServer(log)) }
}

/** A record in the server's response. Its problems have become check problems, of which only the status is used. */
export type AnsweredStation = Omit<StationRecord, 'CheckProblemList'> & {
  CheckProblemList: { Status: number }[] | null
}

export const SupervisorLogGet = serverAction<string, AnsweredStation>('SupervisorLogGet')
