import { signedInUser } from '@/app/permissions'
import { storage } from '@/native/stores'
import { DBUtils } from '@/db'
import type { QueuedRecord } from './queue'

export const OF_OTHER_GROUP = '属于您的另一家公司，登录该公司后处理'

/** By the key of a record: for which group its author was signed in. */
const KEY = 'WORK_OF_GROUPS'

const read = () => storage<Record<string, string>>(KEY) ?? {}
const groupNow = () => signedInUser()?.OrgModel?.TopOrgID

/**
 * Somebody who works for several groups signs in for another one: what he has begun for this one waits until he is back.
 * The other group knows nothing of it, and would refuse it for good.
 */
export async function leaveWorkBehind(tables: readonly string[]): Promise<void> {
  const [known, group] = [read(), groupNow()]
  if (!group) return
  const rows = (await Promise.all(tables.map((table) => DBUtils.sql.select<Partial<QueuedRecord>>(table)))).flat()
  const keys = rows.flatMap(({ saveLocalTime }) => saveLocalTime || [])
  storage(KEY, Object.fromEntries(keys.map((key) => [key, known[key] ?? group])))
}

/** Tells which records were left behind in a group for which the user isn't signed in now. */
export function ofOtherGroup(): (record: { saveLocalTime?: unknown }) => boolean {
  const [known, group] = [read(), groupNow()]
  return ({ saveLocalTime }) => (known[String(saveLocalTime)] ?? group) !== group
}
