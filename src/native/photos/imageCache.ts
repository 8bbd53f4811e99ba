import { shell, type Transaction } from '@shell'
import { ApplicationEx } from '@/app/objectStorage'
import { isExternalAddress, withoutServerHost } from '@/app/objectStorage/addresses'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { missingColumns } from '@/db/columns'
import { runInTransaction } from '@/db/connection'
import { sqlStatements } from '@/db/statements'
import { hash } from '@/utils'
import { isStorageClearedError, isStorageFullError } from '@/utils/fullPhone'
import { download } from '../transfers/downloads'
import { thumbnailPathOf, transformUriToPlusLocal, createFileName } from './paths'
import { compressImage } from './pictures'
import { THUMBNAIL_SETTINGS } from './records'
import { isPictureRefused, noteRefusedPicture, noteUnusablePicture } from './refused'

const TABLE = 'T_IMAGE_MAP'

export interface PictureCopy {
  /** Hash of `address`. */
  id: string
  path: string
  thumbnail: string
  /** The address by which records name the picture. */
  address: string
  /** In bytes; set only for pictures from foreign servers. */
  size?: number
}

const { sql } = DBUtils

/** The room for pictures from foreign servers. Records can name any number of them, and work needs room, too. */
const MAX_FOREIGN_BYTES = 500_000_000

const isOfOthers = (address: string) => address.startsWith('http') && isExternalAddress(address)

/** How many more bytes of pictures from foreign servers the phone may keep. */
export const readBytesLeftForForeignPictures = (): Promise<number> =>
  sql.execute(`SELECT sum(size) AS size FROM ${TABLE}`).then(
    ({ rows: [kept] }) => MAX_FOREIGN_BYTES - Number(kept?.size ?? 0),
    () => MAX_FOREIGN_BYTES,
  )

/**
 * Registers a file of the phone as the copy of a picture that records name by `key`. Writes the row last, when all
 * files that it names exist.
 */
export async function saveImageSource(
  path: string,
  key?: string | null,
  withThumb = false,
  transaction?: Transaction,
): Promise<PictureCopy> {
  const thumbnail = withThumb ? thumbnailPathOf(path) : ''
  if (withThumb) await compressImage(path, { ...THUMBNAIL_SETTINGS, dst: thumbnail, overwrite: true })
  const address = key || createFileName()
  const size = isOfOthers(address) ? (await shell.files.read(path))?.size : undefined
  const row = { id: hash(address), path, thumbnail, address, ...(size && { size }) }
  // Adds an index on `id`: pages look up each of their pictures among thousands of rows.
  await runInTransaction(transaction, async (handle) => {
    const columns = Object.keys(row)
    const [, , tableColumns] = await handle.run([
      sqlStatements.create(TABLE, columns),
      sqlStatements.index(TABLE, 'id'),
      sqlStatements.columns(TABLE),
    ])
    const missing = missingColumns(columns, tableColumns).map((column) => sqlStatements.addColumn(TABLE, column))
    await handle.run([...missing, sqlStatements.insert(TABLE, row)])
  })
  return row
}

/**
 * Finds the phone's copies of records' pictures in this folder. In the camera's folder, they are photos that this phone
 * has sent.
 */
export const findPictureCopiesIn = async (folder: string) =>
  (await sql.select<PictureCopy>(TABLE)).filter(({ path }) => path?.startsWith(folder))

/** Returns the given files that are copies of records' pictures, together with their thumbnails. */
export async function findFilesShownByRecords(paths: readonly string[]): Promise<Set<string>> {
  const copies = await sql.select<PictureCopy>(TABLE, { path: [...paths] })
  return new Set(copies.flatMap(({ path, thumbnail }) => [path, thumbnail]))
}

export async function forgetPictureCopies(copies: readonly PictureCopy[]): Promise<void> {
  if (!copies.length) return
  await sql.delete(TABLE, { path: copies.map(({ path }) => path) })
  for (const { thumbnail } of copies) if (thumbnail) await shell.files.remove(thumbnail)
}

/** The spellings under which a picture may be registered: with the server's host, or without. */
function namesOf(key: string): string[] {
  if (!key.startsWith('http')) return [key, REQUEST_URL.hosts.uploadHost + key]
  const short = withoutServerHost(key)
  return [key, short, `/${short}`]
}

/**
 * Finds the phone's copies of pictures; returns an empty list when the lookup fails. Compares the full addresses, too:
 * another user could invent an address with the same hash to replace a picture.
 */
export async function findImageSource(
  keys: string | null | undefined | readonly (string | null | undefined)[],
  transaction?: Transaction,
): Promise<PictureCopy[]> {
  const textKeys = [keys].flat().filter((key) => typeof key === 'string')
  if (!textKeys.length) return []
  const names = new Set(textKeys.flatMap(namesOf))
  const { placeholder, values } = DBUtils.databaseWhereAnalyze({ id: Array.from(names, hash) })
  // Sorts by age, since the oldest of several copies counts; the index alone would sort by id.
  return sql.execute(`SELECT * FROM ${TABLE} WHERE ${placeholder} ORDER BY rowid`, values, transaction).then(
    ({ rows }) => DBUtils.DBRowsToArray<PictureCopy>(rows).filter(({ address }) => names.has(address)),
    () => [],
  )
}

/** The phone's copies of the pictures, by the addresses given in `keys`. */
export async function findPictureCopies(keys: readonly string[]): Promise<Map<string, PictureCopy>> {
  const rows = new Map<string, PictureCopy>()
  for (const row of (await findImageSource(keys)).reverse()) rows.set(row.address, row)
  if (!rows.size) return rows
  return new Map(
    keys.flatMap((key) => {
      const name = namesOf(key).find((each) => rows.has(each))
      return name ? [[key, rows.get(name)!] as const] : []
    }),
  )
}

async function fetchPicture(named: string, key?: string | null, transaction?: Transaction): Promise<string | null> {
  const address = ApplicationEx.fillSourceHost(named)
  if (
    (await isPictureRefused(address, transaction)) ||
    (isOfOthers(address) && (await readBytesLeftForForeignPictures()) <= 0)
  )
    return null
  const {
    success: [picture],
    full,
    isTooLarge,
  } = await download(address)
  if (full) throw full
  if (isTooLarge) await noteRefusedPicture(address, transaction)
  if (!picture) return null
  await saveImageSource(picture.file, key, true, transaction).catch(async (error: unknown) => {
    await noteUnusablePicture(picture.file, address, error, transaction)
    throw error
  })
  return picture.file
}

/**
 * Sets a field of the record to an address under which the page can show the picture: the phone's copy, a new download
 * from `address`, or the fallback. Throws when a downloaded picture can't be saved. If the phone is full or was
 * cleared, uses the fallback instead, where one is given.
 */
export async function bindImageSoure<Field extends string>(
  record: { [Name in Field]?: string | null },
  field: Field,
  key: string | null | undefined,
  useThumb = false,
  fallback = '',
  address?: string | null,
  transaction?: Transaction,
): Promise<string> {
  const [row] = await findImageSource(key, transaction)
  const path = row
    ? row[useThumb ? 'thumbnail' : 'path']
    : address &&
      (await fetchPicture(address, key, transaction).catch((error: unknown) => {
        if (fallback && (isStorageFullError(error) || isStorageClearedError(error))) return null
        throw error
      }))
  const shown = row || path ? transformUriToPlusLocal(path ?? '') : fallback
  record[field] = shown
  return shown
}
