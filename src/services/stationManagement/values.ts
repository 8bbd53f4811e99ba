import { serverAction } from '@/app/request/actions'
import { sortedByObjIndex, sortedByCreateTime, groupBy } from '@/utils'
import type { StationCheckAnswer } from './handOver'
import type { MeasuredValue, StationCheckItem, StationTarget } from './records'

/** A line of the page: a target that wasn't measured yet, or a measured value. */
export type StationValueLine = StationTarget & Partial<MeasuredValue>

type NamedItem = Pick<StationCheckItem, 'SupervisorTypeCheckItemID' | 'CheckItemName' | 'CreateTime'>
export type CheckItemWithValueLines<Item extends NamedItem = NamedItem> = Item & { lines: StationValueLine[] }

function withLines<Item extends NamedItem>(
  items: readonly Item[],
  all: readonly StationValueLine[],
): CheckItemWithValueLines<Item>[] {
  const lines = groupBy(sortedByObjIndex(all), (line) => line.SupervisorTypeCheckItemID)
  return sortedByCreateTime(items).map((item) => ({ ...item, lines: lines.get(item.SupervisorTypeCheckItemID) ?? [] }))
}

/** The check items of a type with their lines: the values of each target, or an empty line if it has none. */
export function checkItemsWithInputLines(
  items: readonly StationCheckItem[],
  targets: readonly StationTarget[],
  values: readonly MeasuredValue[],
) {
  const measured = new Set(values.map(({ SupervisorTypeTargetID }) => SupervisorTypeTargetID))
  return withLines(items, [...values, ...targets.filter(({ SupervisorTypeTargetID: target }) => !measured.has(target))])
}

/** The check items that have measured values, with one line for each value. */
export const checkItemsWithValues = (items: readonly NamedItem[], values: readonly MeasuredValue[]) =>
  withLines(items, values).filter(({ lines }) => lines.length)

/** Adds an empty line for another measurement of the same target. */
export function addEmptyValueLine({ lines }: CheckItemWithValueLines, line: StationValueLine) {
  lines.push({ ...line, TargetValue: null, SupervisorLogCheckDataID: null })
}

/** False for an empty line, and while the user has typed only a sign or a decimal point. */
const isFilled = ({ TargetValue: value }: StationValueLine) =>
  value !== undefined && value !== null && value !== '' && !isNaN(Number(value))

/** The filled lines of an item. `ObjIndex` is their index among all lines, so that they keep their order. */
const valuesOf = (item: CheckItemWithValueLines<StationCheckItem>) =>
  item.lines.flatMap((line, ObjIndex): MeasuredValue[] => {
    const { SupervisorTypeCheckItemID, CheckItemName, SupervisorTypeID, SupervisorTypeName } = item
    return isFilled(line)
      ? [
          {
            ...line,
            TargetValue: String(line.TargetValue),
            SupervisorLogCheckDataID: line.SupervisorLogCheckDataID ?? null,
            SupervisorTypeCheckItemID,
            CheckItemName,
            SupervisorTypeID,
            SupervisorTypeName,
            ObjIndex,
          },
        ]
      : []
  })

export const collectMeasuredValues = (
  items: readonly CheckItemWithValueLines<StationCheckItem>[],
): StationCheckAnswer<MeasuredValue> => ({
  list: items.flatMap(valuesOf),
  totol: items.reduce((count, { lines }) => count + lines.length, 0),
})

/** Requests the check items of all types. */
export const SupervisorTypeCheckItemList = serverAction<object, NamedItem[] | null>('SupervisorTypeCheckItemList')
