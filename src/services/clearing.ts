import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { SESSION_KEY } from '@/config/keys'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { leaveWorkBehind } from '@/sync/otherGroups'
import { takePictureTurn, takeTurn } from '@/sync/turn'
import { Utils } from '@/utils'
import { isFull } from '@/utils/fullPhone'
import { pause } from '@/utils/pause'
import { loadAreas } from './areas'

/** The error log tells of the phone, whoever uses it. */
const LOG = 't_debug_log'

const ALBUM = { table: 't_photos', folder: '_doc/photos' }

const LOOSE_POINTS = 't_local_points_detail'

/** What counts as work in tables that hold other rows, too. */
const WORK: Readonly<Record<string, string>> = {
  // Points that already belong to a queued measurement are counted with it.
  [LOOSE_POINTS]: 'missionStatus = 0',
  // A form that was only looked at leaves a draft that has no key yet.
  t_local_information_collection: "saveLocalTime <> ''",
  // What was begun about an arrival may belong to one that its user can't confirm any more, and no list shows it.
  t_local_material_confirm: 'FALSE',
}

/** They stay when a user clears the cache, and go when another user signs in: photos, points measured on drawings. */
const lasting = [ALBUM.table, LOOSE_POINTS, 't_measureList_pointsDetail', 't_measure_point', 't_measureItem_childItem']

/**
 * What a clearing removes. The phone is asked for its tables, since one that a list forgot would hand a user's work to
 * the next one.
 */
async function clearedTables(photos: boolean): Promise<string[]> {
  const { rows } = await DBUtils.sql.execute(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'",
  )
  const spared = photos ? [LOG] : [LOG, ...lasting]
  return rows.map(({ name }) => String(name)).filter((name) => !spared.includes(name))
}

const ATTEMPTS = 40
/** ms after which a browser has noticed that a file has gone; on a busy phone it needs several times as long. */
const RECOUNTED = 500

const LAST_DOWNLOADS = '_last_get_time'

/** They belong to the phone, or to the login that takes the place of the former one. */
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

/** For somebody else nothing stays that isn't known to be harmless: a list of what goes would forget something. */
async function clearedKeys(photos: boolean): Promise<string[]> {
  if (photos) return shell.storage.keys().filter((key) => !LASTING_KEYS.includes(key))
  return [LAST_DOWNLOADS, 'NowProject', ...(await loadAreas()).flatMap(({ cached = [] }) => cached)]
}

const dropTables = (tables: readonly string[]) =>
  shell.database.run(tables.map((table) => ({ sql: `DROP TABLE IF EXISTS "${table}"` })))

/** All at once would need more room than a full phone has; what one leaves free serves the next. */
async function dropInTurn(tables: readonly string[]) {
  for (const table of tables) await dropTables([table])
}

/** What the running application still holds of a user who is replaced. */
function forgetRun() {
  const machinery: string[] = Object.values(SESSION_KEY)
  for (const key of shell.session.keys()) if (!machinery.includes(key)) shell.session.remove(key)
  shell.push.clearNotifications()
}

async function clearRecords(photos: boolean, drop: (tables: readonly string[]) => Promise<unknown> = dropTables) {
  // The times go first: without them the next download is complete, wherever the phone stops in between. Tables
  // that went before their times would stay empty.
  await shell.storage.setAll({ [LAST_DOWNLOADS]: null })
  await drop(await clearedTables(photos))
  await shell.storage.setAll(Object.fromEntries((await clearedKeys(photos)).map((key) => [key, null])))
  if (photos) forgetRun()
}

/** Removing rows takes room, too: on a full phone, what can be fetched again makes it, and the browser counts it late. */
async function clearFull(photos: boolean, error: unknown) {
  for (let attempt = 0; isFull(error) && attempt < ATTEMPTS; attempt++) {
    await shell.files.remove('_downloads')
    if (attempt) await pause(RECOUNTED)
    try {
      return await clearRecords(photos, dropInTurn)
    } catch (again) {
      error = again
    }
  }
  throw error
}

/** A running synchronisation has to end first. */
export interface Waiting {
  /** Its turn has come. */
  begun?: () => void
  /** Aborted before that, nothing is removed, and the callback hears nothing. */
  signal?: AbortSignal
}

/**
 * Removes the business data that the phone keeps, so that the next synchronisation downloads it anew. With `photos`
 * nothing of the user's work remains. The promise never fails: the callback hears how it went.
 */
export async function clearAllCache(
  callback?: (outcome: { status: 0 | 100 }) => void,
  photos = false,
  { begun, signal }: Waiting = {},
): Promise<void> {
  let isLeft = false
  try {
    await takeTurn(() =>
      takePictureTurn(async () => {
        isLeft = signal?.aborted ?? false
        if (isLeft) return
        begun?.()
        await clearRecords(photos).catch((error: unknown) => clearFull(photos, error))
        await shell.files.remove('_downloads')
        await shell.files.remove('_doc', photos ? [] : [ALBUM.folder])
      }),
    )
  } catch (error) {
    Utils.showErrorTips(error, 'clearAllCache')
    callback?.({ status: 100 })
    return
  }
  if (isLeft) return
  callback?.({ status: 0 })
  NativeUtil.triggerIn('index', EventUtil.ENUMS.CHECK_UPLOADED)
}

/** Unsent work and pictures belong to the user, whichever group's data the phone holds. */
const OWN_TABLES = /^(t_local_|t_image_)/i

/** What somebody has answered of an exam. The other keys that go with the cache name people and classes of the group. */
const OWN_KEYS = ['cacheAnswer']

/** Makes room for the projects and dictionaries of another group, for which the same user signs in. */
export const clearGroupData = (): Promise<void> =>
  takeTurn(async () => {
    const tables = await clearedTables(false)
    await leaveWorkBehind(tables.filter((table) => table.startsWith('t_local_')))
    const keys = (await clearedKeys(false)).filter((key) => !OWN_KEYS.includes(key))
    await shell.storage.setAll(Object.fromEntries(keys.map((key) => [key, null])))
    await dropTables(tables.filter((table) => !OWN_TABLES.test(table)))
    // A tap on one would read its message, which the server keeps until he is back, and find no record here.
    shell.push.clearNotifications()
  })

/**
 * How many records, drafts and queued ones, exist on this phone alone; without `photos` only those that a clearing
 * without them removes.
 */
export async function unsentWork(photos = true): Promise<number> {
  const tables = (await clearedTables(photos)).filter((table) => table.startsWith('t_local_'))
  const results = await shell.database.run(
    tables.map((table) => ({
      sql: `SELECT COUNT(*) AS count FROM "${table}"${WORK[table] ? ` WHERE ${WORK[table]}` : ''}`,
    })),
  )
  return results.reduce((sum, { rows }) => sum + Number(rows[0]!.count), 0)
}
