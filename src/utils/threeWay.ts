type Fields = Record<string, unknown>

/** A value that both versions have changed, each to something else. */
export interface MergeConflict {
  path: string
  mine: unknown
  theirs: unknown
}

export interface MergeResult<Value> {
  /** The merged record. Where both versions clash, it holds the value of `mine`. */
  value: Value
  clashes: MergeConflict[]
}

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isLeftOut = (value: unknown) => value === null || value === undefined || value === ''

const fieldsOf = (one: Fields, other: Fields) => [...new Set([...Object.keys(one), ...Object.keys(other)])]

/**
 * Compares two values deeply. Missing, null and "" are the same, as are a number and its text: 5.5 and "5.50".
 * `inAnyOrder` ignores the order of lists.
 */
export function isSameContent(one: unknown, other: unknown, inAnyOrder = false): boolean {
  if (isLeftOut(one) || isLeftOut(other)) return isLeftOut(one) && isLeftOut(other)
  if (Array.isArray(one) && Array.isArray(other))
    return (
      one.length === other.length &&
      one.every(
        (entry, place) =>
          isSameContent(entry, other[place], inAnyOrder) ||
          (inAnyOrder && other.some((each) => isSameContent(entry, each, true))),
      )
    )
  if (isFields(one) && isFields(other))
    return fieldsOf(one, other).every((field) => isSameContent(one[field], other[field], inAnyOrder))
  const types = [typeof one, typeof other]
  return types.includes('number') && types.includes('string') ? Number(one) === Number(other) : one === other
}

/** The content of a list's entry as text, by which entries without an id are recognised. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_field, part: unknown) => (typeof part === 'number' ? String(part) : (part ?? undefined))) ??
  ''

/** Returns the id by which a list's entry is recognised in all versions; if undefined, its whole content is used. */
export type EntryIdReader = (entry: Fields) => unknown

export const isMarkedAsDeleted = (entry: unknown) => isFields(entry) && Boolean(entry.IsDeleted)

/**
 * Fields that may differ although nobody has changed the list's entry. The address from which the phone shows a picture
 * depends on the network, and some servers write the last edit of the whole record into each entry.
 */
const INCIDENTAL = ['thumb', 'thumbnail', 'path', 'UpdateName', 'UpdateTime']

/** Whether a list's entry is unchanged, apart from its `INCIDENTAL` fields. */
function isUntouched(old: unknown, entry: unknown): boolean {
  if (!isFields(old) || !isFields(entry)) return isSameContent(old, entry)
  return fieldsOf(old, entry).every((field) => INCIDENTAL.includes(field) || isSameContent(old[field], entry[field]))
}

const pick = (value: Fields, fields: readonly string[]): Fields =>
  Object.fromEntries(fields.map((field) => [field, value[field]]))

interface Joining {
  idOf?: EntryIdReader
  /** Fields that belong together: all of them are taken from the same version. */
  together?: readonly string[]
  /** New entries with the same id in both versions become one, unless `isApart` returns true for them. */
  isApart?: (entry: unknown) => boolean
}

/**
 * Merges the changes of a copy, `mine`, into the current record, `now`. `base` is the record from which the copy was
 * made. Lists are merged entry by entry.
 */
export function mergeThreeWay<Value>(
  base: Value,
  mine: Value,
  now: Value,
  { idOf = () => undefined, together = [], isApart = () => false }: Joining = {},
): MergeResult<Value> {
  const clashes: MergeConflict[] = []
  const nameOf = (entry: unknown) => String((isFields(entry) ? idOf(entry) : undefined) ?? textOf(entry))
  /** Maps entries by their id or content. Equal entries also get a number, so that none is lost. */
  function byName(entries: readonly unknown[]) {
    const counts = new Map<string, number>()
    return new Map(
      entries.map((entry) => {
        const name = nameOf(entry)
        const place = (counts.get(name) ?? 0) + 1
        counts.set(name, place)
        return [place > 1 ? `${name}\n${place}` : name, entry]
      }),
    )
  }

  /**
   * If only one version has marked the entry as removed, returns `own` or `current` whole, without merging their
   * fields.
   */
  function joinEntries(old: unknown, own: unknown, current: unknown, path: string): unknown {
    if (isMarkedAsDeleted(own) === isMarkedAsDeleted(current)) return join(old, own, current, path)
    if (isUntouched(old, own)) return current
    if (!isUntouched(old, current)) clashes.push({ path, mine: own, theirs: current })
    return own
  }

  function joinLists(before: readonly unknown[], own: readonly unknown[], current: readonly unknown[], path: string) {
    const [olds, owns, news] = [byName(before), byName(own), byName(current)]
    const kept = [...owns].flatMap(([name, entry]) => {
      if (news.has(name) && olds.has(name))
        return [joinEntries(olds.get(name), entry, news.get(name), `${path}.${name}`)]
      // Usually an earlier attempt to send `mine` has stored this new entry: takes the stored one, unless `isApart` is
      // true.
      if (news.has(name)) return [isApart(entry) ? entry : news.get(name)]
      // An entry that another user has removed stays only if `mine` has changed it.
      if (olds.has(name) && isMarkedAsDeleted(entry)) return []
      if (olds.has(name) && isUntouched(olds.get(name), entry)) return []
      if (olds.has(name)) clashes.push({ path: `${path}.${name}`, mine: entry, theirs: undefined })
      return [entry]
    })
    for (const [name, entry] of news) {
      const isTaken = olds.has(name) && !owns.has(name) && !isMarkedAsDeleted(entry)
      if (isTaken && !isUntouched(olds.get(name), entry))
        clashes.push({ path: `${path}.${name}`, mine: undefined, theirs: entry })
    }
    const theirs = [...news].filter(([name, entry]) => (isApart(entry) || !owns.has(name)) && !olds.has(name))
    return [...kept, ...theirs.map(([, entry]) => entry)]
  }

  /**
   * For a field such as `RoomName`, returns the only version that has changed `RoomID`, so that name and id match.
   * Returns null if both versions have changed the id, or none has.
   */
  function withId(field: string, old: Fields, own: Fields, current: Fields) {
    const id = field.replace(/Name$/, 'ID')
    if (id === field || !(id in current)) return null
    const [isMine, isTheirs] = [!isSameContent(own[id], old[id]), !isSameContent(current[id], old[id])]
    return isMine === isTheirs ? null : isMine ? own : current
  }

  /** Takes all fields in `together` from the same version. Returns {} if `own` or `current` lacks one of them. */
  function joinGroup(before: Fields, own: Fields, current: Fields, path: string): Fields {
    if (!together.length || !together.every((field) => field in own && field in current)) return {}
    const [old, mine, theirs] = [before, own, current].map((each) => pick(each, together))
    if (isSameContent(mine, old) || isSameContent(mine, theirs)) return theirs!
    if (!isSameContent(theirs, old)) clashes.push({ path: `${path}.${together.join()}`, mine, theirs })
    return mine!
  }

  function join(before: unknown, own: unknown, current: unknown, path: string): unknown {
    if (isSameContent(own, before) || isSameContent(own, current)) return current
    if (isSameContent(current, before)) return own
    if (Array.isArray(own) && Array.isArray(current))
      return joinLists(Array.isArray(before) ? before : [], own, current, path)
    if (isFields(own) && isFields(current)) {
      const old = isFields(before) ? before : {}
      const group = joinGroup(old, own, current, path)
      const fields = new Set([...Object.keys(current), ...Object.keys(own)])
      return Object.fromEntries(
        [...fields].map((field) => [
          field,
          field in group
            ? group[field]
            : (withId(field, old, own, current)?.[field] ??
              join(old[field], own[field], current[field], path ? `${path}.${field}` : field)),
        ]),
      )
    }
    clashes.push({ path, mine: own, theirs: current })
    return own
  }

  return { value: join(base, mine, now, '') as Value, clashes }
}
