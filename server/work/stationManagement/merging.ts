import { omitFields } from '../../company/lists'

/** The change that last touched a part of a record: the record's version after it, and the key of its request. */
export interface ChangeStamp {
  Version: number
  Key: string
}

export type Stamped<Row> = Row & {
  stamp: ChangeStamp
  /** True for a removed row, which is kept so that an unchanged copy on another phone doesn't bring it back. */
  isGone?: true
}

/** A change from a phone: the record's version on which the user worked, and the stamp of this change. */
export interface StampedChange {
  base: number
  stamp: ChangeStamp
}

/** True if another request has changed the stamped part after the version on which the sender worked. */
export const isChangedByOthers = ({ Version, Key }: ChangeStamp, { base, stamp }: StampedChange) =>
  Version > base && Key !== stamp.Key

interface Rules<Row> {
  idOf(row: Row): string | null | undefined
  withId(row: Row, id: string): Row
  newId(): string
  /**
   * Whether a sent row without an ID is this known row. The phone sends it again if the response with its ID was lost.
   */
  isSame(known: Row, sent: Row): boolean
  /** The value that users may change; a constant for rows that can't be changed. */
  valueOf(row: Row): unknown
  mayRemove(known: Stamped<Row>): boolean
}

/**
 * Applies a phone's change to the stored rows. Keeps what other users have changed since the phone loaded the rows. If
 * the phone sends another value for such a row, both values are kept, each in its own row.
 */
export function mergeRows<Row extends object>(
  known: readonly Stamped<Row>[],
  sent: readonly Row[],
  change: StampedChange,
  rules: Rules<Row>,
): Stamped<Row>[] {
  const { idOf, withId, newId, isSame, valueOf, mayRemove } = rules
  const rest = new Set(sent)
  const take = (row: Stamped<Row>) => {
    const wanted =
      [...rest].find((each) => idOf(each) === idOf(row)) ??
      [...rest].find((each) => !idOf(each) && row.stamp.Key === change.stamp.Key && isSame(row, each))
    if (wanted) rest.delete(wanted)
    return wanted
  }
  const add = (row: Row): Stamped<Row> => ({ ...withId(row, newId()), stamp: change.stamp })

  const merged = known.flatMap((row): Stamped<Row>[] => {
    const wanted = take(row)
    const isOthers = isChangedByOthers(row.stamp, change)
    if (!wanted)
      return isOthers || row.isGone || !mayRemove(row) ? [row] : [{ ...row, isGone: true, stamp: change.stamp }]
    if (valueOf(wanted) === valueOf(row)) return [row]
    return isOthers ? [row, add(wanted)] : [{ ...withId(wanted, idOf(row)!), stamp: change.stamp }]
  })
  return [...merged, ...[...rest].filter((row) => !idOf(row)).map(add)]
}

/**
 * Replaces fields that belong together, such as those of a place, all at once. If others have changed them since the
 * phone got its copy, their version stays.
 */
export function mergeFields<Fields extends object>(
  known: Stamped<Fields>,
  sent: Fields,
  change: StampedChange,
): Stamped<Fields> {
  const { stamp, ...fields } = known
  const isEqual = Object.keys(sent).every(
    (name) => sent[name as keyof Fields] === (fields as Fields)[name as keyof Fields],
  )
  return isEqual || isChangedByOthers(stamp, change) ? known : { ...sent, stamp: change.stamp }
}

export const withoutRemovedRows = <Row extends object>(rows: readonly Stamped<Row>[]): Row[] =>
  rows.filter(({ isGone }) => !isGone).map((row) => omitFields(row, 'stamp', 'isGone') as unknown as Row)
