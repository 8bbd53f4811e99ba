import { signedInUser } from '@/app/permissions'
import { storage } from '@/native/stores'
import { DBUtils } from '@/db'
import type { QueuedRecord } from './queue'

export const OTHER_GROUP_REASON = '属于您的另一家公司，登录该公司后处理'

/**
 * Storage key. Its value holds for each unsent record, by `saveLocalTime`, the group for which the author was signed
 * in.
 */
const KEY = 'WORK_OF_GROUPS'

const read = () => storage<Record<string, string>>(KEY) ?? {}
const groupNow = () => signedInUser()?.OrgModel?.TopOrgID

/**
 * Notes for which group the unsent records were made. If the user signs in for another group, they wait until he is
 * back: the other group would refuse them for good.
 */
export async function noteGroupOfUnsentWork(tables: readonly string[]): Promise<void> {
  const [groupByKey, group] = [read(), groupNow()]
  if (!group) return
  const rows = (await Promise.all(tables.map((table) => DBUtils.sql.select<Partial<QueuedRecord>>(table)))).flat()
  const keys = rows.flatMap(({ saveLocalTime }) => saveLocalTime || [])
  storage(KEY, Object.fromEntries(keys.map((key) => [key, groupByKey[key] ?? group])))
}

/** Returns a check: true for a record that belongs to another group than the one for which the user is signed in. */
export function createOtherGroupCheck(): (record: { saveLocalTime?: unknown }) => boolean {
  const [groupByKey, group] = [read(), groupNow()]
  return ({ saveLocalTime }) => (groupByKey[String(saveLocalTime)] ?? group) !== group
}
