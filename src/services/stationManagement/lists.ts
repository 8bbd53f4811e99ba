import { needNetwork } from '@/app/online'
import { action, type Page, paged } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { momentOf, sortedBy } from '@/utils'
import type { LocalStation, Progress, StationRecord, SupervisorLog } from './records'
import { TABLES } from './tables'

/** What a list shows of a record. */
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

/** A record in a list, with what the phone knows of its own version. */
export interface ListedStation extends ShownLog {
  /** Tells the rows apart. */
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

/** Of a record that has a version of its own on this phone, that version's state is shown. */
function fromServer(log: ShownLog, own?: LocalStation): ListedStation {
  const key = log.SupervisorLogID!
  if (!own) return { ...log, key }
  const CheckProblemDescription: Progress = own.SupervisorLog.CheckProblemDescription
  return { ...log, key, saveLocalTime: own.saveLocalTime, missionStatus: own.missionStatus, CheckProblemDescription }
}

/** The server has a notation of its own for times, and the phone's versions have another. */
const latestFirst = (rows: readonly ListedStation[]): ListedStation[] =>
  sortedBy(rows, ({ StartTime }) => -momentOf(StartTime))

/** Everything on the phone: what was begun here, then the user's records of the server, the latest first. */
function listedStations(own: readonly LocalStation[], copies: readonly ShownLog[]): ListedStation[] {
  const isFromServer = ({ SupervisorLog: { SupervisorLogID } }: LocalStation) => Boolean(SupervisorLogID)
  const versions = new Map(own.filter(isFromServer).map((row) => [row.SupervisorLog.SupervisorLogID!, row]))
  const known = copies.map((log) => {
    const version = versions.get(log.SupervisorLogID!)
    versions.delete(log.SupervisorLogID!)
    return fromServer(log, version)
  })
  // A version that waits for the server has taken the place of the copy.
  const others = [...versions.values()].map(fromPhone)
  return [...own.filter((row) => !isFromServer(row)).map(fromPhone), ...latestFirst([...known, ...others])]
}

/** Somebody may have thousands of them: the database sorts them away from the pages. */
async function readCopies(): Promise<ShownLog[]> {
  // A server may leave out fields that have no value, and then no column stands for them.
  await DBUtils.sql.updateTableColumns(TABLES.LOGS, [...SHOWN])
  const { rows } = await DBUtils.sql.execute(`SELECT ${SHOWN.join()} FROM ${TABLES.LOGS} ORDER BY StartTime DESC`)
  return DBUtils.DBRowsToArray<ShownLog>(rows)
}

/** What can't be read counts as none, and keeps back no other. */
export const storedStations = async () =>
  listedStations(
    await DBUtils.sql.select<LocalStation>(TABLES.LOCAL).catch(() => []),
    await readCopies().catch(() => []),
  )

const getPage = paged<{ ProjectID: string; OrderBy: string }, SupervisorLog>('SupervisorLogGetPage')

export async function SupervisorLogGetPage(ProjectID: string, page: Page) {
  needNetwork()
  const answer = await getPage({ ProjectID, OrderBy: 'CreateTime DESC' }, page)
  return { ...answer, Items: answer.Items.map((log) => fromServer(log)) }
}

/** Its problems are check problems by now, each with its state. */
export type AnsweredStation = Omit<StationRecord, 'CheckProblemList'> & {
  CheckProblemList: { Status: number }[] | null
}

export const SupervisorLogGet = action<string, AnsweredStation>('SupervisorLogGet')
