import { recordTimeInMs } from '@/utils/dates'
import { isSameContent, mergeThreeWay } from '@/utils/threeWay'
import { readStationCheckItems, readStationTargets } from './catalogue'
import { checkItemsWithVerdicts } from './constructions'
import { toEditableLog } from './form'
import { SupervisorLogGet } from './lists'
import { judgedItemsProgress, measuredValuesProgress } from './progress'
import type { ConstructionEntry, LocalStation, MeasuredValue, SupervisorLog } from './records'
import { checkItemsWithInputLines, collectMeasuredValues } from './values'

/** Place and end of the work. All fields of a group are taken from the same version. */
const GROUPS: (keyof SupervisorLog)[][] = [
  [
    'BuildingID',
    'BuildingName',
    'BuildingUnitID',
    'BuildingUnitName',
    'UnitName',
    'FloorID',
    'FloorName',
    'RoomID',
    'RoomName',
    'position',
    'ProjectPicUrl',
    'ProjectPicTagJson',
  ],
  ['Status', 'IsCompleted', 'CompleteTime', 'HandoverID', 'HandoverName', 'Remark'],
]

const pick = (log: SupervisorLog, fields: readonly (keyof SupervisorLog)[]) =>
  Object.fromEntries(fields.map((field) => [field, log[field]]))

const keyOfVerdict = ({ SupervisorTypeCheckItemID, CreaterID, CreateTime }: ConstructionEntry) =>
  [SupervisorTypeCheckItemID, CreaterID, recordTimeInMs(CreateTime)].join(' ')
const keyOfValue = ({ SupervisorTypeTargetID, TargetValue }: MeasuredValue) =>
  [SupervisorTypeTargetID, Number(TargetValue)].join(' ')

/**
 * Merges the list on the phone, `mine`, into the server's list, `now`. `known` are the list as its author opened it, and
 * as he has tried to send it since. Recognises rows by their content, since new ones have no id yet. A new row that is
 * in both `mine` and `now` becomes one, unless `isApart` returns true for it.
 */
function mergeRows<Row>(
  keyOf: (row: Row) => string,
  known: readonly (readonly Row[])[],
  mine: readonly Row[],
  now: readonly Row[],
  isApart: (row: Row) => boolean = () => false,
): Row[] {
  const nowKeys = now.map(keyOf)
  const hasArrived = (base: string[], sent: string[]) =>
    isSameContent(mergeThreeWay(base, sent, nowKeys).value, nowKeys, true)
  /** The last version that the server has stored. */
  const base = known.map((rows) => rows.map(keyOf)).reduce((last, sent) => (hasArrived(last, sent) ? sent : last))
  const mineKeys = mine.map((row) => (isApart(row) ? `${keyOf(row)} mine` : keyOf(row)))
  const rows = [...now, ...mine]
  const keys = [...nowKeys, ...mineKeys]
  function take(key: string) {
    const index = keys.indexOf(key)
    keys.splice(index, 1)
    return rows.splice(index, 1)[0]!
  }
  return mergeThreeWay(base, mineKeys, nowKeys).value.map(take)
}

/** If two users have changed the same value, each of their values gets a row of its own. */
const withDistinctIds = (values: readonly MeasuredValue[]) =>
  values.map((value, index) =>
    values.findIndex((each) => each.SupervisorLogCheckDataID === value.SupervisorLogCheckDataID) < index
      ? { ...value, SupervisorLogCheckDataID: null }
      : value,
  )

/** Counts anew how many items were judged and measured. */
async function progressOf(SupervisorTypeID: string, entries: ConstructionEntry[], values: MeasuredValue[]) {
  const items = await readStationCheckItems(SupervisorTypeID)
  if (!items.length) return {}
  const judged = checkItemsWithVerdicts(items, entries).filter((item) => item.entries.length)
  const measured = collectMeasuredValues(checkItemsWithInputLines(items, await readStationTargets(items), values))
  return {
    ConstructionDescription: judgedItemsProgress(judged, items.length),
    CheckDataDescription: measuredValuesProgress(measured.list, measured.totol),
  }
}

/**
 * Adds to a changed record what other users have entered since its author opened it: the server replaces its record by
 * the sent one. If another user has changed the place or the end of the work, his change stays.
 */
export async function mergeWithNewestStation(mine: LocalStation): Promise<LocalStation> {
  const { SupervisorLog: log, seen } = mine
  if (!log.SupervisorLogID || !seen) return mine
  const known = [seen, ...(mine.sent ?? [])]
  const now = await SupervisorLogGet(log.SupervisorLogID)
  const ConstructionList = mergeRows(
    keyOfVerdict,
    known.map((version) => version.ConstructionList ?? []),
    mine.ConstructionList ?? [],
    now.ConstructionList ?? [],
  )
  const CheckDataList = withDistinctIds(
    mergeRows(
      keyOfValue,
      known.map((version) => version.CheckDataList ?? []),
      mine.CheckDataList ?? [],
      now.CheckDataList ?? [],
      // At the first attempt, the server can't have the user's new values yet: equal ones were measured by other users.
      (value) => mine.sent?.length === 0 && !value.SupervisorLogCheckDataID,
    ),
  )
  const present = toEditableLog(now.SupervisorLog)
  const changedByOthers = GROUPS.filter(
    (fields) => !known.some((version) => isSameContent(pick(version.SupervisorLog, fields), pick(present, fields))),
  )
  const SupervisorLog = {
    ...log,
    ...pick(present, changedByOthers.flat()),
    ...(await progressOf(log.SupervisorTypeID ?? '', ConstructionList, CheckDataList)),
  }
  return { ...mine, SupervisorLog, ConstructionList, CheckDataList }
}
