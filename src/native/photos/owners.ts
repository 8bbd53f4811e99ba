import { shell } from '@shell'
import { DBUtils } from '@/db'
import { findFilesShownByRecords } from './imageCache'
import type { PhotoRecord } from './records'

/** Tables with work that the user has not sent yet. */
const UNSENT_WORK = /^t_local_/

/** Further tables whose rows name photo files. Add each new one here: otherwise its files may be deleted. */
const photoTables = ['t_photos']

const FILE_PATH = /_(?:doc|downloads)\/[^"'\\?|,\]}]+/g

async function filesIn(isOwner: (table: string) => boolean): Promise<Set<string>> {
  const { rows: names } = await DBUtils.sql.execute("SELECT name FROM sqlite_master WHERE type = 'table'")
  const tables = names.map(({ name }) => String(name)).filter(isOwner)
  const results = await shell.database.run(tables.map((table) => ({ sql: `SELECT * FROM "${table}"` })))
  const values = results.flatMap(({ rows }) => rows.flatMap((row) => Object.values(row)))
  return new Set(values.flatMap((value) => (typeof value === 'string' ? (value.match(FILE_PATH) ?? []) : [])))
}

/** Paths of the files that drafts and queues name. */
export const readFilesOfUnsentWork = () => filesIn((table) => UNSENT_WORK.test(table))

/** Paths of the files that drafts, queues and the album name. */
export const readFilesInUse = () => filesIn((table) => UNSENT_WORK.test(table) || photoTables.includes(table))

/**
 * Deletes the given files, except those that a draft, a queue, the album or a record still uses. Delete the rows that
 * named the files first.
 */
export async function deleteUnusedPhoneFiles(paths: readonly (string | undefined)[]): Promise<void> {
  const files = paths.filter((path) => path !== undefined && path.startsWith('_')) as string[]
  if (!files.length) return
  const [named, shown] = await Promise.all([readFilesInUse(), findFilesShownByRecords(files)])
  const unneeded = files.filter((path) => !named.has(path) && !shown.has(path))
  await Promise.allSettled(unneeded.map((path) => shell.files.remove(path)))
}

/** Deletes the files that a deleted row has named, unless they are still needed. */
export const deleteUnusedFilesOfRow = (row: object) =>
  deleteUnusedPhoneFiles(JSON.stringify(row).match(FILE_PATH) ?? [])

/** Deletes the photos with their layers and thumbnails, unless they are still needed. */
export const deleteUnusedPhotoFiles = (photos: readonly Partial<PhotoRecord>[]) =>
  deleteUnusedPhoneFiles(photos.flatMap(({ source, target, foreground, thumb }) => [source, target, foreground, thumb]))
