import { without } from '../../company/lists'

/** The change that last touched something: which one of its record it was, and the phone's key for it. */
export interface Stamp {
  Version: number
  Key: string
}

export type Stamped<Row> = Row & {
  stamp: Stamp
  /** Somebody has taken the row out. */
  isGone?: true
}

/** What a phone sends: on which version its user worked, and the change that this makes. */
export interface Change {
  base: number
  stamp: Stamp
}

/** It came from somebody else since then: whoever sends now can't have known it. */
export const isNews = ({ Version, Key }: Stamp, { base, stamp }: Change) => Version > base && Key !== stamp.Key

interface Rules<Row> {
  idOf(row: Row): string | null | undefined
  withId(row: Row, id: string): Row
  newId(): string
  /** The same row, sent once more before the phone heard of its id. */
  isSame(known: Row, sent: Row): boolean
  /** The value that its user may have changed; always the same for rows that nobody changes. */
  valueOf(row: Row): unknown
  mayRemove(known: Stamped<Row>): boolean
}

/**
 * The rows as they are after this change. What others have added, changed or removed meanwhile stays so; where both
 * have entered a value, both stand.
 */
export function mergeRows<Row extends object>(
  known: readonly Stamped<Row>[],
  sent: readonly Row[],
  change: Change,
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
    const isOthers = isNews(row.stamp, change)
    if (!wanted)
      return isOthers || row.isGone || !mayRemove(row) ? [row] : [{ ...row, isGone: true, stamp: change.stamp }]
    if (valueOf(wanted) === valueOf(row)) return [row]
    return isOthers ? [row, add(wanted)] : [{ ...withId(wanted, idOf(row)!), stamp: change.stamp }]
  })
  return [...merged, ...[...rest].filter((row) => !idOf(row)).map(add)]
}

/** Fields that belong together follow whoever has changed them first since the phone got its copy. */
export function mergeFields<Fields extends object>(
  known: Stamped<Fields>,
  sent: Fields,
  change: Change,
): Stamped<Fields> {
  const { stamp, ...fields } = known
  const isEqual = Object.keys(sent).every(
    (name) => sent[name as keyof Fields] === (fields as Fields)[name as keyof Fields],
  )
  return isEqual || isNews(stamp, change) ? known : { ...sent, stamp: change.stamp }
}

export const present = <Row extends object>(rows: readonly Stamped<Row>[]): Row[] =>
  rows.filter(({ isGone }) => !isGone).map((row) => without(row, 'stamp', 'isGone') as unknown as Row)
