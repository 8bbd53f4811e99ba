type Fields = Record<string, unknown>

/** What both have changed, each to something else. */
export interface Clash {
  path: string
  mine: unknown
  theirs: unknown
}

export interface Merged<Value> {
  /** Where both have changed the same, it is as it is `mine`. */
  value: Value
  clashes: Clash[]
}

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isLeftOut = (value: unknown) => value === null || value === undefined || value === ''

const fieldsOf = (one: Fields, other: Fields) => [...new Set([...Object.keys(one), ...Object.keys(other)])]

/**
 * Also what a server or a form leaves out in one version and empties in the other, and a number as it was typed: "5.50".
 * Lists hold the same `inAnyOrder` where that is enough.
 */
export function isSame(one: unknown, other: unknown, inAnyOrder = false): boolean {
  if (isLeftOut(one) || isLeftOut(other)) return isLeftOut(one) && isLeftOut(other)
  if (Array.isArray(one) && Array.isArray(other))
    return (
      one.length === other.length &&
      one.every(
        (entry, place) =>
          isSame(entry, other[place], inAnyOrder) || (inAnyOrder && other.some((each) => isSame(entry, each, true))),
      )
    )
  if (isFields(one) && isFields(other))
    return fieldsOf(one, other).every((field) => isSame(one[field], other[field], inAnyOrder))
  const types = [typeof one, typeof other]
  return types.includes('number') && types.includes('string') ? Number(one) === Number(other) : one === other
}

/** What names an entry by its content. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_field, part: unknown) => (typeof part === 'number' ? String(part) : (part ?? undefined))) ??
  ''

/** What tells an entry of a list from the others; without an answer it is its whole content. */
export type IdOf = (entry: Fields) => unknown

export const isRemoved = (entry: unknown) => isFields(entry) && Boolean(entry.IsDeleted)

/** Where the phone shows a picture from, which differs with and without a network. */
const SHOWN_FROM = ['thumb', 'thumbnail', 'path']

/** Whether nobody has changed an entry that somebody takes away. */
function isUntouched(old: unknown, entry: unknown): boolean {
  if (!isFields(old) || !isFields(entry)) return isSame(old, entry)
  return fieldsOf(old, entry).every((field) => SHOWN_FROM.includes(field) || isSame(old[field], entry[field]))
}

const pick = (value: Fields, fields: readonly string[]): Fields =>
  Object.fromEntries(fields.map((field) => [field, value[field]]))

interface Joining {
  idOf?: IdOf
  /** Fields that mean nothing without each other: all of them are one person's. */
  together?: readonly string[]
  /** New entries of one name are the same thing, but for these. */
  isApart?: (entry: unknown) => boolean
}

/**
 * Lays what was changed in a copy over the record as it is now: `base` is the record from which the copy was made. Entries
 * of lists come and go one by one.
 */
export function layOver<Value>(
  base: Value,
  mine: Value,
  now: Value,
  { idOf = () => undefined, together = [], isApart = () => false }: Joining = {},
): Merged<Value> {
  const clashes: Clash[] = []
  const nameOf = (entry: unknown) => String((isFields(entry) ? idOf(entry) : undefined) ?? textOf(entry))
  /** Entries that read alike are as many things, told apart by their order. */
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

  /** What one has removed and the other has changed is either gone or there, never half of both. */
  function joinEntries(old: unknown, own: unknown, current: unknown, path: string): unknown {
    if (isRemoved(own) === isRemoved(current)) return join(old, own, current, path)
    if (isUntouched(old, own)) return current
    if (!isUntouched(old, current)) clashes.push({ path, mine: own, theirs: current })
    return own
  }

  function joinLists(before: readonly unknown[], own: readonly unknown[], current: readonly unknown[], path: string) {
    const [olds, owns, news] = [byName(before), byName(own), byName(current)]
    const kept = [...owns].flatMap(([name, entry]) => {
      // What is new in both is what an earlier attempt has brought there.
      if (news.has(name) && olds.has(name))
        return [joinEntries(olds.get(name), entry, news.get(name), `${path}.${name}`)]
      if (news.has(name)) return [isApart(entry) ? entry : news.get(name)]
      // Somebody has taken it away: it stays only for what was changed in it here, unless that was the same.
      if (olds.has(name) && isRemoved(entry)) return []
      if (olds.has(name) && isUntouched(olds.get(name), entry)) return []
      if (olds.has(name)) clashes.push({ path: `${path}.${name}`, mine: entry, theirs: undefined })
      return [entry]
    })
    for (const [name, entry] of news) {
      const isTaken = olds.has(name) && !owns.has(name) && !isRemoved(entry)
      if (isTaken && !isUntouched(olds.get(name), entry))
        clashes.push({ path: `${path}.${name}`, mine: undefined, theirs: entry })
    }
    const theirs = [...news].filter(([name, entry]) => (isApart(entry) || !owns.has(name)) && !olds.has(name))
    return [...kept, ...theirs.map(([, entry]) => entry)]
  }

  /** A name goes with its id, also where only one of the two versions calls it anew. */
  function withId(field: string, old: Fields, own: Fields, current: Fields) {
    const id = field.replace(/Name$/, 'ID')
    if (id === field || !(id in current)) return null
    const [isMine, isTheirs] = [!isSame(own[id], old[id]), !isSame(current[id], old[id])]
    return isMine === isTheirs ? null : isMine ? own : current
  }

  /** Of the fields `together`, where they stand here. */
  function joinGroup(before: Fields, own: Fields, current: Fields, path: string): Fields {
    if (!together.length || !together.every((field) => field in own && field in current)) return {}
    const [old, mine, theirs] = [before, own, current].map((each) => pick(each, together))
    if (isSame(mine, old) || isSame(mine, theirs)) return theirs!
    if (!isSame(theirs, old)) clashes.push({ path: `${path}.${together.join()}`, mine, theirs })
    return mine!
  }

  function join(before: unknown, own: unknown, current: unknown, path: string): unknown {
    if (isSame(own, before) || isSame(own, current)) return current
    if (isSame(current, before)) return own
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
