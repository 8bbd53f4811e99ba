import { signedInUser } from '@/app/permissions'
import { isSameContent } from '@/utils/threeWay'
import { readStationCheckItems, readStationTargets } from './catalogue'
import { emptyStation, toEditableLog } from './form'
import { SupervisorLogGet } from './lists'
import { judgedItemsProgress, measuredValuesProgress } from './progress'
import type { ConstructionEntry, LocalStation, MeasuredValue, SupervisorLog } from './records'
import { checkItemsWithInputLines, collectMeasuredValues } from './values'

/** Maps rows by their keys. Equal rows get different keys, so that none is lost. */
function byKey<Row>(rows: readonly Row[] | null, keyOf: (row: Row) => string): Map<string, Row> {
  const map = new Map<string, Row>()
  for (const row of rows ?? []) {
    let key = keyOf(row)
    while (map.has(key)) key += '+'
    map.set(key, row)
  }
  return map
}

type Keyed<Row> = ReadonlyMap<string, Row>

/** Returns `mine` with the rows that other users have added to `now`, and without those that they have removed. */
function mergeRows<Row>(versions: readonly Keyed<Row>[], mine: Keyed<Row>, now: Keyed<Row>): Row[] {
  const kept = [...mine].filter(([key]) => now.has(key) || !versions.every((rows) => rows.has(key)))
  const added = [...now].filter(([key]) => !versions.some((rows) => rows.has(key)))
  return [...kept, ...added].map(([, row]) => row)
}

const isPlaceField = (field: string) => /^(?:Building|Unit|Floor|Room|position|ProjectPic)/.test(field)

/** Returns `mine` with the fields that other users have changed in `now`. A changed place is taken over as a whole. */
function mergeLogs(versions: readonly SupervisorLog[], mine: SupervisorLog, now: SupervisorLog): SupervisorLog {
  const fields = Object.keys(mine) as (keyof SupervisorLog)[]
  const changed = fields.filter((field) => !versions.some((log) => isSameContent(log[field], now[field])))
  const place = changed.some(isPlaceField) ? fields.filter(isPlaceField) : []
  return { ...mine, ...Object.fromEntries([...changed, ...place].map((field) => [field, now[field]])) }
}

/** If two users have changed the same value, each of their values gets a row of its own. */
const withDistinctIds = (values: readonly MeasuredValue[]) =>
  values.map((value, index) =>
    values.findIndex((each) => each.SupervisorLogCheckDataID === value.SupervisorLogCheckDataID) < index
      ? { ...value, SupervisorLogCheckDataID: null }
      : value,
  )

/** Counts what is judged and measured. Returns {} if the phone lacks the check items. */
async function progressOf(SupervisorTypeID: string, entries: ConstructionEntry[], values: MeasuredValue[]) {
  const items = await readStationCheckItems(SupervisorTypeID)
  if (!items.length) return {}
  const ids = new Set(items.map((item) => item.SupervisorTypeCheckItemID))
  const judged = entries.filter((entry) => ids.has(entry.SupervisorTypeCheckItemID))
  const measured = collectMeasuredValues(checkItemsWithInputLines(items, await readStationTargets(items), values))
  return {
    ConstructionDescription: judgedItemsProgress(judged, items.length),
    CheckDataDescription: measuredValuesProgress(measured.list, measured.totol),
  }
}

/**
 * Merges what other users have changed in the server's record into the version on this phone. Whatever the server has,
 * but no version in `knownVersions`, comes from them.
 */
export async function mergeWithNewestStation(mine: LocalStation): Promise<LocalStation> {
  const { SupervisorLog: log } = mine
  if (!log.SupervisorLogID) return mine
  const now = await SupervisorLogGet(log.SupervisorLogID)
  const logNow = toEditableLog(now.SupervisorLog)
  // Without known versions, keeps all rows of both records, and the log of `mine`.
  const versions = mine.knownVersions ?? [mine, { ...emptyStation(), SupervisorLog: logNow }]
  const user = signedInUser()?.ID
  // A user has one verdict on each item. His new verdicts have no id yet.
  const verdictsOf = ({ ConstructionList }: Pick<LocalStation, 'ConstructionList'>) =>
    byKey(ConstructionList, (entry) =>
      String(entry.CreaterID === user ? entry.SupervisorTypeCheckItemID : entry.SupervisorLogConstructionID),
    )
  const valuesOf = ({ CheckDataList }: Pick<LocalStation, 'CheckDataList'>) =>
    byKey(CheckDataList, (value) => `${value.SupervisorTypeTargetID} ${Number(value.TargetValue)}`)

  const [before, present] = [verdictsOf(versions[0]!), verdictsOf(now)]
  // A version hasn't arrived if the server lacks one of its verdicts that only the user could remove.
  const arrived = versions.filter((version) =>
    [...verdictsOf(version).keys()].every((key) => before.has(key) || present.has(key)),
  )
  const ConstructionList = mergeRows(arrived.map(verdictsOf), verdictsOf(mine), present)
  const CheckDataList = withDistinctIds(mergeRows(arrived.map(valuesOf), valuesOf(mine), valuesOf(now)))
  const SupervisorLog = mergeLogs(
    arrived.map((version) => version.SupervisorLog),
    log,
    logNow,
  )
  // Keeps the user's own texts if possible: they also count lines that he has added, but not filled in.
  const hasNewRows = !isSameContent([ConstructionList, CheckDataList], [mine.ConstructionList, mine.CheckDataList])
  const progress = hasNewRows && (await progressOf(log.SupervisorTypeID ?? '', ConstructionList, CheckDataList))
  return { ...mine, SupervisorLog: { ...SupervisorLog, ...progress }, ConstructionList, CheckDataList }
}
