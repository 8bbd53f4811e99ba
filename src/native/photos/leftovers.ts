import { shell } from '@shell'
import { nextTask } from '@shell/tasks'
import { NConfig } from '@/config/native'
import { DBUtils } from '@/db'
import { quote } from '@/db/names'
import { isIdleAddress } from '../addresses'
import { storage } from '../stores'
import { copiesIn, forgetCopies, type ImageRow } from './imageCache'
import { namedFiles } from './owners'
import { CAMERA_FOLDER, GALLERY_FOLDER, thumbnailOf } from './paths'

const FOLDERS = [CAMERA_FOLDER, GALLERY_FOLDER]
/**
 * A photo or video of the camera, in the album or not, with what was made of it, or the copy of a gallery picture: their
 * names tell when.
 */
const TAKEN_PHOTO = /^(?:_doc\/(?:\w+\/)*(?:fore_)?|_downloads\/ImageSoure\/)(\d{13})_[^/]+$/
/** In ms: so long a photo stays in any case. */
const REST = 24 * 3600 * 1000
/** When somebody has looked for photos that can go. */
const LOOKED = 'PHOTOS_CLEARED'

/** The copies of pictures are needed as long as a record names the picture; the log tells of what is over. */
const NAMING_NOTHING = /^(?:t_image_|t_debug_log$|sqlite)/i
const PICTURE_NAME = /[^/\\"',|\s?]+\.(?:jpe?g|png|webp)/gi
const ROWS = 500

/** Nothing but the tabs and this page is open: what a form holds stands in no table. */
function isQuiet(): boolean {
  const frame = shell.views.find('footerNav')
  const calm = [shell.views.current(), ...(frame ? [frame, ...frame.children()] : [])].map(({ id }) => id)
  return shell.views.all().every(({ id, layer, address }) => layer || isIdleAddress(address) || calm.includes(id))
}

async function readTable(table: string, note: (text: string) => void) {
  const { rows: columns } = await DBUtils.sql.execute('SELECT name FROM pragma_table_info(?)', [table])
  const names = columns.map(({ name }) => quote(String(name)))
  const hasPicture = names
    .map((name) => `${name} LIKE '%.jp%' OR ${name} LIKE '%.png%' OR ${name} LIKE '%.webp%'`)
    .join(' OR ')
  for (let last = 0, isMore = true; isMore;) {
    const { rows } = await DBUtils.sql.execute(
      `SELECT rowid AS "place of the row", * FROM ${quote(table)} WHERE rowid > ? AND (${hasPicture}) ORDER BY rowid LIMIT ${ROWS}`,
      [last],
    )
    for (const row of rows) for (const value of Object.values(row)) if (typeof value === 'string') note(value)
    last = Number(rows.at(-1)?.['place of the row'])
    isMore = rows.length === ROWS
    await nextTask()
  }
}

/** The names of all pictures that drafts, queues, the album, records and notes on this phone know. */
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
 * Deletes the photos that nothing on the phone needs any more: they stay when they are sent or their draft is deleted, and
 * would fill it.
 * Where anything can't be read, or somebody works on a page, all of them stay until the next time.
 */
export async function clearCameraPhotos(): Promise<void> {
  if (!isQuiet()) return
  storage(LOOKED, Date.now())
  const momentOf = (path: string) => TAKEN_PHOTO.exec(path)?.[1]
  const files = (await Promise.all(FOLDERS.map((folder) => shell.files.list(folder)))).flat()
  const photos = files.filter((path) => Number(momentOf(path)) < Date.now() - REST)
  if (!photos.length) return
  // Videos have names of their own kinds, and only work of this phone names them.
  const named = new Set([...(await namedPictures()), ...(await namedFiles())])
  const copies = (await Promise.all(FOLDERS.map(copiesIn))).flat()
  // A server may name its pictures in its own way: those count as needed.
  const isShown = ({ address }: ImageRow) => address.match(PICTURE_NAME)?.some((name) => named.has(name)) ?? true
  const needed = new Set(
    [...named, ...copies.filter(isShown).map(({ path }) => path)].flatMap((name) => /\d{13}(?=_)/.exec(name) ?? []),
  )
  const unneeded = photos.filter((path) => !needed.has(momentOf(path)!))
  if (!unneeded.length || !isQuiet()) return
  await forgetCopies(copies.filter(({ path }) => unneeded.includes(path)))
  const thumbnails = new Set(await shell.files.list(NConfig.THUMBNAIL_PATH))
  const theirs = unneeded.map(thumbnailOf).filter((path) => thumbnails.has(path))
  for (const path of [...unneeded, ...theirs]) await shell.files.remove(path)
}

/** The same at most once a day: who always has a network never needs a whole synchronisation. */
export async function clearCameraPhotosDaily(): Promise<void> {
  // A clock may have been set back since then.
  if (Math.abs(Date.now() - (storage<number>(LOOKED) ?? 0)) > REST) await clearCameraPhotos()
}
