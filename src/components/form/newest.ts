import { isOffline } from '@/app/online'
import { comparablePhotoAddress } from '@/native/transfers/onTheWay'
import { NativeUI } from '@/native/ui'
import { askWithoutWaitingLayer } from '@/native/waiting'
import { timeText } from '@/utils'
import { shortenText } from '@/utils/texts'
import {
  type MergeConflict,
  type EntryIdReader,
  isMarkedAsDeleted,
  isSameContent,
  mergeThreeWay,
} from '@/utils/threeWay'

/** How a form reads the current version of its record and merges it with the user's changes. */
export interface NewestRecordOptions<Values> {
  /** Reads the current version of the record, as values of the form. */
  read: () => Promise<Partial<Values>>
  /**
   * Uploads new photos before `read`: this may take minutes, in which other users can change the record. When the
   * record is sent, these photos aren't uploaded again.
   */
  sendPhotos?: (values: Values, tell: (progress: string) => void) => Promise<unknown>
  /** Returns the id of a list entry, by which the entry is found in the user's and in the server's version. */
  idOf?: EntryIdReader
  /** Fields that belong together: all of them are taken from the same version. */
  together?: readonly string[]
  /** Corrects the merged values before they return to the form. */
  correctMerged?: (joined: Values) => Values
  lastEditor?: (record: Partial<Values>) => Editor
}

/** Who changed a record last, and when; fields that the record lacks are empty. */
interface Editor {
  name?: string | null
  time?: string | number | null
}

const CHOICES = ['返回查看', '保留对方的', '以我的为准']

/** In characters. Longer values are shortened in the question to the user. */
const MAX_QUOTE_LENGTH = 40

const quoted = (value: unknown) => {
  const text = String(value ?? '').trim()
  return text ? `“${shortenText(text, MAX_QUOTE_LENGTH)}”` : '（空）'
}

/**
 * Quotes both versions of the first clash between texts, except ids, which would mean nothing to the user. Returns ''
 * if there is none.
 */
function versionsOf(clashes: readonly MergeConflict[]): string {
  const clash = clashes.find(
    ({ path, mine, theirs }) => typeof mine === 'string' && typeof theirs !== 'object' && !/IDs?$/i.test(path),
  )
  return clash ? `\n对方：${quoted(clash.theirs)}\n我的：${quoted(clash.mine)}` : ''
}

/** Asks the user whose version counts. Returns null if he wants to check the form first. */
async function askWhose(clashes: readonly MergeConflict[], { name, time }: Editor = {}) {
  const who = [name || '其他人', time && `于${timeText(time, 'MM-dd hh:mm')}`].filter(Boolean).join('')
  const question = `${who}修改了相同的内容，请选择以谁的为准${versionsOf(clashes)}`
  const answer = await askWithoutWaitingLayer(() => NativeUI.showDialog('提示', question, CHOICES))
  return ([null, 'theirs', 'mine'] as const)[answer] ?? null
}

/** Leaves out list entries marked as removed: the server no longer returns them once the change has arrived. */
const present = (value: unknown) =>
  JSON.parse(
    JSON.stringify(value, (_field, part: unknown) =>
      Array.isArray(part) ? part.filter((entry) => !isMarkedAsDeleted(entry)) : part,
    ),
  ) as unknown

/**
 * Merges the user's changes into the current record, so that other users' work isn't replaced by an old copy. Returns
 * null if both versions clash and the user wants to check first. `unanswered` holds the values of an attempt without a
 * response: if it has arrived, only later changes are merged, and `hasArrived` is true.
 */
export async function mergeIntoNewestRecord<Values extends object>(
  before: Values,
  mine: Values,
  { read, idOf, together, correctMerged = (joined) => joined, lastEditor }: NewestRecordOptions<Values>,
  unanswered?: Values,
): Promise<{ now: Values; values: Values; hasArrived?: boolean } | null> {
  const nameOf: EntryIdReader = (entry) => idOf?.(entry) ?? comparablePhotoAddress(entry)
  /**
   * Whether to keep both entries if the user and another user have added equal ones. False for photos, and after an
   * attempt without a response: the other entry may then be the user's own.
   */
  const isApart = (entry: unknown) => !unanswered && !(entry instanceof Object && comparablePhotoAddress(entry))
  let newest: Partial<Values>
  try {
    newest = await read()
  } catch (error) {
    // Offline the form is used as it is. With a network, sending it unmerged could overwrite newer work.
    if (!isOffline()) throw error
    return { now: before, values: mine }
  }
  const now = { ...before, ...newest }
  const joining = { idOf: nameOf, together }
  const attempt = unanswered && mergeThreeWay(before, unanswered, now, joining)
  /** Picks the fields that the server's record has: the form may hold more. */
  const recordOf = (values: Values) =>
    Object.fromEntries(Object.keys(newest).map((field) => [field, values[field as keyof Values]])) as Partial<Values>
  // Ignores the order of lists: the server may append new entries that the form shows first.
  const hasArrived =
    attempt && !attempt.clashes.length && isSameContent(present(recordOf(attempt.value)), present(recordOf(now)), true)
  const base = hasArrived ? { ...before, ...recordOf(unanswered) } : before
  const { value, clashes: disputed } = mergeThreeWay(base, mine, now, { ...joining, isApart })
  const isDisputed = (path: string, record: Values) =>
    mergeThreeWay(before, mine, record, joining).clashes.some((clash) => clash.path === path)
  /**
   * True for a clash about which the user isn't asked: he removes what his own earlier attempt has added or changed, so
   * no other user's work is lost.
   */
  const isOwn = ({ path, mine: own }: MergeConflict) =>
    hasArrived && (!own || isMarkedAsDeleted(own)) && (!isDisputed(path, now) || isDisputed(path, unanswered))
  const clashes = disputed.filter((clash) => !isOwn(clash))
  const whose = clashes.length ? await askWhose(clashes, lastEditor?.(now)) : 'mine'
  if (!whose) return null
  const joined = whose === 'mine' ? value : mergeThreeWay(base, now, mine, { ...joining, isApart }).value
  return { now, values: correctMerged(joined), hasArrived }
}
