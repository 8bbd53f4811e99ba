import { action } from '@/app/request/actions'
import { byIndex, byTime, groupBy } from '@/utils'
import type { StationCheckAnswer } from './handOver'
import type { MeasuredValue, StationCheckItem, StationTarget } from './records'

/** A line of the page: a target that nobody has measured yet, or a value. */
export type ValueLine = StationTarget & Partial<MeasuredValue>

type NamedItem = Pick<StationCheckItem, 'SupervisorTypeCheckItemID' | 'CheckItemName' | 'CreateTime'>
export type MeasuredItem<Item extends NamedItem = NamedItem> = Item & { lines: ValueLine[] }

function withLines<Item extends NamedItem>(items: readonly Item[], all: readonly ValueLine[]): MeasuredItem<Item>[] {
  const lines = groupBy(byIndex(all), (line) => line.SupervisorTypeCheckItemID)
  return byTime(items).map((item) => ({ ...item, lines: lines.get(item.SupervisorTypeCheckItemID) ?? [] }))
}

/** The items of a type. Where a target was measured, its values stand in its place. */
export function linesToFill(
  items: readonly StationCheckItem[],
  targets: readonly StationTarget[],
  values: readonly MeasuredValue[],
) {
  const measured = new Set(values.map(({ SupervisorTypeTargetID }) => SupervisorTypeTargetID))
  return withLines(items, [...values, ...targets.filter(({ SupervisorTypeTargetID: target }) => !measured.has(target))])
}

/** The items on which something was measured. */
export const filledLines = (items: readonly NamedItem[], values: readonly MeasuredValue[]) =>
  withLines(items, values).filter(({ lines }) => lines.length)

/** One more measurement of the same target. */
export function measureAgain({ lines }: MeasuredItem, line: ValueLine) {
  lines.push({ ...line, TargetValue: null, SupervisorLogCheckDataID: null })
}

/** A lone sign or point is no number yet. */
const isFilled = ({ TargetValue: value }: ValueLine) =>
  value !== undefined && value !== null && value !== '' && !isNaN(Number(value))

/** A line keeps its place among all lines of its item, filled or not. */
const valuesOf = (item: MeasuredItem<StationCheckItem>) =>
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

export const measuredAnswer = (
  items: readonly MeasuredItem<StationCheckItem>[],
): StationCheckAnswer<MeasuredValue> => ({
  list: items.flatMap(valuesOf),
  totol: items.reduce((count, { lines }) => count + lines.length, 0),
})

/** The check items of all types. */
export const SupervisorTypeCheckItemList = action<object, NamedItem[] | null>('SupervisorTypeCheckItemList')
