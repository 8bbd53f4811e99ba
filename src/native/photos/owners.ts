import { shell } from '@shell'
import { DBUtils } from '@/db'
import { shownFiles } from './imageCache'
import type { PhotoRecord } from './records'

/** Everything that a user has made and not yet sent stands in tables of this name. */
const UNSENT_WORK = /^t_local_/

/** Further tables whose rows name photos of the phone. An area that keeps photos in a table of its own joins here. */
const owners = ['t_photos']

const FILE_PATH = /_(?:doc|downloads)\/[^"'\\?|,\]}]+/g

async function filesIn(isOwner: (table: string) => boolean): Promise<Set<string>> {
  const { rows: names } = await DBUtils.sql.execute("SELECT name FROM sqlite_master WHERE type = 'table'")
  const tables = names.map(({ name }) => String(name)).filter(isOwner)
  const results = await shell.database.run(tables.map((table) => ({ sql: `SELECT * FROM "${table}"` })))
  const values = results.flatMap(({ rows }) => rows.flatMap((row) => Object.values(row)))
  return new Set(values.flatMap((value) => (typeof value === 'string' ? (value.match(FILE_PATH) ?? []) : [])))
}

/** What drafts and queues name. */
export const filesOfWork = () => filesIn((table) => UNSENT_WORK.test(table))

/** The same with what the album names. */
export const namedFiles = () => filesIn((table) => UNSENT_WORK.test(table) || owners.includes(table))

/**
 * Deletes the files that no draft, queue or album names any more. Whoever named them has deleted its rows before. What was
 * sent without an answer may have arrived: then its record is shown by them.
 */
export async function releaseFiles(paths: readonly (string | undefined)[]): Promise<void> {
  const files = paths.filter((path) => path !== undefined && path.startsWith('_')) as string[]
  if (!files.length) return
  const [named, shown] = await Promise.all([namedFiles(), shownFiles(files)])
  const unneeded = files.filter((path) => !named.has(path) && !shown.has(path))
  await Promise.allSettled(unneeded.map((path) => shell.files.remove(path)))
}

/** The same for all that a deleted row has named. */
export const releaseFilesOf = (row: object) => releaseFiles(JSON.stringify(row).match(FILE_PATH) ?? [])

/** The same for everything that belongs to the photos. */
export const releasePhotos = (photos: readonly Partial<PhotoRecord>[]) =>
  releaseFiles(photos.flatMap(({ source, target, foreground, thumb }) => [source, target, foreground, thumb]))
