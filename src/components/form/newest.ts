import { isOffline } from '@/app/online'
import { photoName } from '@/native/transfers/onTheWay'
import { NativeUI } from '@/native/ui'
import { askWhileWaiting } from '@/native/waiting'
import { timeText } from '@/utils'
import { shortened } from '@/utils/texts'
import { type Clash, type IdOf, isRemoved, isSame, layOver } from '@/utils/threeWay'

/** How a form finds the record that it edits as others have left it. */
export interface Newest<Values> {
  /** The same as the form began with, read anew. */
  read: () => Promise<Partial<Values>>
  /** Its new photos go up first: that may take minutes, in which others go on. Sent again with the record, they cost nothing. */
  sendPhotos?: (values: Values, tell: (progress: string) => void) => Promise<unknown>
  /** What tells an entry of its lists from the others. */
  idOf?: IdOf
  /** Fields that mean nothing without each other: all of them are one person's. */
  together?: readonly string[]
  /** Puts in order what both have entered. */
  settle?: (joined: Values) => Values
  changed?: (record: Partial<Values>) => Editor
}

/** Who has changed a record last, and when, as far as it says so. */
interface Editor {
  name?: string | null
  time?: string | number | null
}

const CHOICES = ['返回查看', '保留对方的', '以我的为准']

/** More of a long text helps nobody to choose. */
const LONGEST = 40

const quoted = (value: unknown) => {
  const text = String(value ?? '').trim()
  return text ? `“${shortened(text, LONGEST)}”` : '（空）'
}

/** Both versions of what was typed or chosen. Keys, and numbers that stand for a choice, say nothing to the user. */
function versionsOf(clashes: readonly Clash[]): string {
  const clash = clashes.find(
    ({ path, mine, theirs }) => typeof mine === 'string' && typeof theirs !== 'object' && !/IDs?$/i.test(path),
  )
  return clash ? `\n对方：${quoted(clash.theirs)}\n我的：${quoted(clash.mine)}` : ''
}

/** Whose version counts; null where the user wants to look first. */
async function askWhose(clashes: readonly Clash[], { name, time }: Editor = {}) {
  const who = [name || '其他人', time && `于${timeText(time, 'MM-dd hh:mm')}`].filter(Boolean).join('')
  const question = `${who}修改了相同的内容，请选择以谁的为准${versionsOf(clashes)}`
  const answer = await askWhileWaiting(() => NativeUI.showDialog('提示', question, CHOICES))
  return ([null, 'theirs', 'mine'] as const)[answer] ?? null
}

/** What was taken away is sent as removed, and no longer there once that has arrived. */
const present = (value: unknown) =>
  JSON.parse(
    JSON.stringify(value, (_field, part: unknown) =>
      Array.isArray(part) ? part.filter((entry) => !isRemoved(entry)) : part,
    ),
  ) as unknown

/**
 * What was changed on the form, laid over the record as it is now, so that an old copy never replaces newer work. Null where
 * both have changed the same and the user wants to look first. `sent` is what went up without an answer: where it has
 * arrived, only what was changed since then is new.
 */
export async function layOverNewest<Values extends object>(
  before: Values,
  mine: Values,
  { read, idOf, together, settle = (joined) => joined, changed }: Newest<Values>,
  sent?: Values,
): Promise<{ now: Values; values: Values } | null> {
  const nameOf: IdOf = (entry) => idOf?.(entry) ?? photoName(entry)
  /** Where nothing of mine can be there yet, new lines that read alike are two things. A photo is one, whoever has added it. */
  const isApart = (entry: unknown) => !sent && !(entry instanceof Object && photoName(entry))
  let found: Partial<Values>
  try {
    found = await read()
  } catch (error) {
    // An old copy may go up only where nobody can know a newer one.
    if (!isOffline()) throw error
    return { now: before, values: mine }
  }
  const now = { ...before, ...found }
  const joining = { idOf: nameOf, together }
  const attempt = sent && layOver(before, sent, now, joining)
  /** The form keeps more than the record. */
  const recordOf = (values: Values) =>
    Object.fromEntries(Object.keys(found).map((field) => [field, values[field as keyof Values]])) as Partial<Values>
  // A server may have what is new behind what it had, where the form shows it in front.
  const hasArrived =
    attempt && !attempt.clashes.length && isSame(present(recordOf(attempt.value)), present(recordOf(now)), true)
  const base = hasArrived ? { ...before, ...recordOf(sent) } : before
  const { value, clashes: disputed } = layOver(base, mine, now, { ...joining, isApart })
  const isDisputed = (path: string, record: Values) =>
    layOver(before, mine, record, joining).clashes.some((clash) => clash.path === path)
  /** The server adds to what the attempt has brought: whoever takes that away again undoes nobody else's work. */
  const isOwn = ({ path, mine: own }: Clash) =>
    hasArrived && (!own || isRemoved(own)) && (!isDisputed(path, now) || isDisputed(path, sent))
  const clashes = disputed.filter((clash) => !isOwn(clash))
  const whose = clashes.length ? await askWhose(clashes, changed?.(now)) : 'mine'
  if (!whose) return null
  const joined = whose === 'mine' ? value : layOver(base, now, mine, { ...joining, isApart }).value
  return { now, values: settle(joined) }
}
