import { shell } from '@shell'
import { waitForNextTask } from '@shell/tasks'
import { NConfig } from '@/config/native'
import { DBUtils } from '@/db'
import { quoteName } from '@/db/names'
import { isIdleViewAddress } from '../addresses'
import { storage } from '../stores'
import { findPictureCopiesIn, forgetPictureCopies, type PictureCopy } from './imageCache'
import { readFilesInUse } from './owners'
import { CAMERA_FOLDER, GALLERY_FOLDER, thumbnailPathOf } from './paths'

const FOLDERS = [CAMERA_FOLDER, GALLERY_FOLDER]
/**
 * Matches photos and videos of the camera, their layers and thumbnails, and copies of gallery pictures. Captures the
 * time in the file name, in ms.
 */
const TAKEN_PHOTO = /^(?:_doc\/(?:\w+\/)*(?:fore_)?|_downloads\/ImageSoure\/)(\d{13})_[^/]+$/
/** In ms: the age from which unneeded photos are deleted, and the time between two searches for them. */
const REST = 24 * 3600 * 1000
/** Storage key: when unneeded photos were last looked for. */
const LAST_SEARCH = 'PHOTOS_CLEARED'

/** Tables that also name unneeded pictures: the list of copies, the log, and the database's own tables. */
const NAMING_NOTHING = /^(?:t_image_|t_debug_log$|sqlite)/i
const PICTURE_NAME = /[^/\\"',|\s?]+\.(?:jpe?g|png|webp)/gi
const ROWS = 500

/** True when only the tabs and this page are open. An open form may hold photos that no table names yet. */
function isQuiet(): boolean {
  const frame = shell.views.find('footerNav')
  const calm = [shell.views.current(), ...(frame ? [frame, ...frame.children()] : [])].map(({ id }) => id)
  return shell.views.all().every(({ id, layer, address }) => layer || isIdleViewAddress(address) || calm.includes(id))
}

async function readTable(table: string, note: (text: string) => void) {
  const { rows: columns } = await DBUtils.sql.execute('SELECT name FROM pragma_table_info(?)', [table])
  const names = columns.map(({ name }) => quoteName(String(name)))
  const hasPicture = names
    .map((name) => `${name} LIKE '%.jp%' OR ${name} LIKE '%.png%' OR ${name} LIKE '%.webp%'`)
    .join(' OR ')
  for (let last = 0, isMore = true; isMore;) {
    const { rows } = await DBUtils.sql.execute(
      `SELECT rowid AS "place of the row", * FROM ${quoteName(table)} WHERE rowid > ? AND (${hasPicture}) ORDER BY rowid LIMIT ${ROWS}`,
      [last],
    )
    for (const row of rows) for (const value of Object.values(row)) if (typeof value === 'string') note(value)
    last = Number(rows.at(-1)?.['place of the row'])
    isMore = rows.length === ROWS
    await waitForNextTask()
  }
}

/** The names of picture files that tables and stored values on this phone mention. */
async function namedPictures(): Promise<Set<string>> {
  const names = new Set<string>()
  const note = (text: string) => {
    for (const [name] of text.matchAll(PICTURE_NAME)) names.add(name)
  }
  for (const store of [shell.storage, shell.session]) for (const key of store.keys()) note(store.get(key) ?? '')
  const { rows } = await DBUtils.sql.execute("SELECT name FROM sqlite_master WHERE type = 'table'")
  for (const table of rows.map(({ name }) => String(name)))
    if (!NAMING_NOTHING.test(table)) await readTable(table, note)
  return names
}

/**
 * Deletes photos that nothing on the phone needs any more, such as sent ones: they would fill the phone. Deletes none
 * while another page is open, or when a table can't be read.
 */
export async function deleteUnneededPhotos(): Promise<void> {
  if (!isQuiet()) return
  storage(LAST_SEARCH, Date.now())
  const momentOf = (path: string) => TAKEN_PHOTO.exec(path)?.[1]
  const files = (await Promise.all(FOLDERS.map((folder) => shell.files.list(folder)))).flat()
  const photos = files.filter((path) => Number(momentOf(path)) < Date.now() - REST)
  if (!photos.length) return
  // `namedPictures` finds no videos. Only drafts, queues and the album name videos, and `readFilesInUse` reads these.
  const named = new Set([...(await namedPictures()), ...(await readFilesInUse())])
  const copies = (await Promise.all(FOLDERS.map(findPictureCopiesIn))).flat()
  // Keeps copies whose address holds no usual picture name: `named` can't tell whether a record shows them.
  const isShown = ({ address }: PictureCopy) => address.match(PICTURE_NAME)?.some((name) => named.has(name)) ?? true
  const needed = new Set(
    [...named, ...copies.filter(isShown).map(({ path }) => path)].flatMap((name) => /\d{13}(?=_)/.exec(name) ?? []),
  )
  const unneeded = photos.filter((path) => !needed.has(momentOf(path)!))
  if (!unneeded.length || !isQuiet()) return
  await forgetPictureCopies(copies.filter(({ path }) => unneeded.includes(path)))
  const thumbnails = new Set(await shell.files.list(NConfig.THUMBNAIL_PATH))
  const theirs = unneeded.map(thumbnailPathOf).filter((path) => thumbnails.has(path))
  for (const path of [...unneeded, ...theirs]) await shell.files.remove(path)
}

/**
 * Deletes unneeded photos at most once a day, for users who seldom run the full synchronisation, which deletes them,
 * too.
 */
export async function deleteUnneededPhotosOnceADay(): Promise<void> {
  // The difference may be negative: the clock may have been set back.
  if (Math.abs(Date.now() - (storage<number>(LAST_SEARCH) ?? 0)) > REST) await deleteUnneededPhotos()
}
