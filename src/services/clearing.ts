import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { SESSION_KEY } from '@/config/keys'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { noteGroupOfUnsentWork } from '@/sync/otherGroups'
import { runPictureDownloadAlone, runSynchronisationAlone } from '@/sync/turn'
import { logHandledError } from '@/utils'
import { isStorageFullError } from '@/utils/fullPhone'
import { pause } from '@/utils/pause'
import { loadApplicationAreas } from './areas'

/** The error log stays when another user signs in: it is about the phone, not about a user. */
const LOG = 't_debug_log'

const ALBUM = { table: 't_photos', folder: '_doc/photos' }

const LOOSE_POINTS = 't_local_points_detail'

/** SQL conditions for tables where not every row counts as unsent work. */
const WORK: Readonly<Record<string, string>> = {
  // Leaves out points that belong to a queued measurement: they are counted with it.
  [LOOSE_POINTS]: 'missionStatus = 0',
  // Leaves out drafts without a key: earlier versions stored them for forms that were opened, but not filled in.
  t_local_information_collection: "saveLocalTime <> ''",
}

/**
 * Tables of photos and of points measured on drawings. They stay when the user clears the cache, and go when another
 * user signs in.
 */
const lasting = [
  ALBUM.table,
  LOOSE_POINTS,
  't_measureList_pointsDetail',
  't_measureList_sentPoints',
  't_measure_point',
  't_measureItem_childItem',
]

/**
 * Returns the tables that a clearing removes. Reads their names from the database: a table missing in a fixed list
 * would pass a user's work on to the next user.
 */
async function clearedTables(photos: boolean): Promise<string[]> {
  const { rows } = await DBUtils.sql.execute(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'",
  )
  const spared = photos ? [LOG] : [LOG, ...lasting]
  return rows.map(({ name }) => String(name)).filter((name) => !spared.includes(name))
}

const ATTEMPTS = 40
/**
 * In ms. Usually the browser has noticed after this time that a deleted file has freed space; a busy phone needs
 * longer.
 */
const RETRY_INTERVAL = 500

const LAST_DOWNLOADS = '_last_get_time'

/** Storage keys that stay when another user signs in: they belong to the phone or to the new login. */
const LASTING_KEYS = [
  'PHONE_INSTALLATION',
  'CLIENTID',
  '__version_tips__',
  'WIFI_ONLY',
  'UserToken',
  'UserInfo',
  'userENS',
  'loginPhoneNum',
  'AliOSS',
]

/**
 * Returns the storage keys that a clearing removes. With `photos`, when another user signs in, these are all keys
 * except `LASTING_KEYS`: a list of keys to remove could be incomplete.
 */
async function clearedKeys(photos: boolean): Promise<string[]> {
  if (photos) return shell.storage.keys().filter((key) => !LASTING_KEYS.includes(key))
  return [LAST_DOWNLOADS, 'NowProject', ...(await loadApplicationAreas()).flatMap(({ cacheKeys = [] }) => cacheKeys)]
}

const dropTables = (tables: readonly string[]) =>
  shell.database.run(tables.map((table) => ({ sql: `DROP TABLE IF EXISTS "${table}"` })))

/**
 * Drops tables one by one. On a full phone there is no room to drop all at once, but each dropped table makes room for
 * the next.
 */
async function dropInTurn(tables: readonly string[]) {
  for (const table of tables) await dropTables([table])
}

/** Removes what the running application still holds of the previous user: session values and notifications. */
function forgetPreviousUser() {
  const machinery: string[] = Object.values(SESSION_KEY)
  for (const key of shell.session.keys()) if (!machinery.includes(key)) shell.session.remove(key)
  shell.push.clearNotifications()
}

async function clearRecords(photos: boolean, drop: (tables: readonly string[]) => Promise<unknown> = dropTables) {
  // Removes the download times first: without them, the next synchronisation downloads everything. If the tables went
  // first and the phone stopped then, they would stay empty.
  await shell.storage.setAll({ [LAST_DOWNLOADS]: null })
  await drop(await clearedTables(photos))
  await shell.storage.setAll(Object.fromEntries((await clearedKeys(photos)).map((key) => [key, null])))
  if (photos) forgetPreviousUser()
}

/**
 * Clears a full phone. Deletes downloaded files first, because dropping tables needs free space, and tries again until
 * the browser has noticed that space.
 */
async function clearFull(photos: boolean, error: unknown) {
  for (let attempt = 0; isStorageFullError(error) && attempt < ATTEMPTS; attempt++) {
    await shell.files.remove('_downloads')
    if (attempt) await pause(RETRY_INTERVAL)
    try {
      return await clearRecords(photos, dropInTurn)
    } catch (again) {
      error = again
    }
  }
  throw error
}

/** Options for a clearing, which first waits until a running synchronisation has ended. */
export interface ClearingOptions {
  /** Called when the synchronisation has ended and the clearing begins. */
  onBegin?: () => void
  /** Cancels a clearing that hasn't begun: nothing is removed, and `callback` isn't called. */
  signal?: AbortSignal
}

/**
 * Removes business data, drafts and queued records from the phone; the next synchronisation downloads the data again.
 * With `photos`, also removes photos and everything else of the user. Never throws: `callback` gets the status, 100
 * after a failure.
 */
export async function clearAllCache(
  callback?: (outcome: { status: 0 | 100 }) => void,
  photos = false,
  { onBegin, signal }: ClearingOptions = {},
): Promise<void> {
  let isCancelled = false
  try {
    await runSynchronisationAlone(() =>
      runPictureDownloadAlone(async () => {
        isCancelled = signal?.aborted ?? false
        if (isCancelled) return
        onBegin?.()
        await clearRecords(photos).catch((error: unknown) => clearFull(photos, error))
        await shell.files.remove('_downloads')
        await shell.files.remove('_doc', photos ? [] : [ALBUM.folder])
      }),
    )
  } catch (error) {
    logHandledError(error, 'clearAllCache')
    callback?.({ status: 100 })
    return
  }
  if (isCancelled) return
  callback?.({ status: 0 })
  NativeUtil.triggerIn('index', EventUtil.ENUMS.CHECK_UPLOADED)
}

/**
 * Tables that stay when the user signs in for another group, besides `LOG` and `lasting`: his unsent work, and the
 * lists of stored pictures.
 */
const OWN_TABLES = /^(t_local_|t_image_)/i

/** Storage keys with the user's own answers to an exam. They stay when he signs in for another group. */
const OWN_KEYS = ['cacheAnswer']

/** Removes a group's projects and dictionaries when the user signs in to another group. Keeps his unsent work. */
export const clearDataOfPreviousGroup = (): Promise<void> =>
  runSynchronisationAlone(async () => {
    const tables = await clearedTables(false)
    await noteGroupOfUnsentWork(tables.filter((table) => table.startsWith('t_local_')))
    const keys = (await clearedKeys(false)).filter((key) => !OWN_KEYS.includes(key))
    await shell.storage.setAll(Object.fromEntries(keys.map((key) => [key, null])))
    await dropTables(tables.filter((table) => !OWN_TABLES.test(table)))
    // An old notification would open a record that the new group lacks, and mark its message as read.
    shell.push.clearNotifications()
  })

/**
 * Counts the drafts and queued records that exist only on this phone, and that `clearAllCache` removes with the same
 * value of `photos`.
 */
export async function countUnsentWork(photos = true): Promise<number> {
  const tables = (await clearedTables(photos)).filter((table) => table.startsWith('t_local_'))
  const results = await shell.database.run(
    tables.map((table) => ({
      sql: `SELECT COUNT(*) AS count FROM "${table}"${WORK[table] ? ` WHERE ${WORK[table]}` : ''}`,
    })),
  )
  return results.reduce((sum, { rows }) => sum + Number(rows[0]!.count), 0)
}
