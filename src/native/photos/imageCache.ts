import type { Transaction } from '@shell'
import { ApplicationEx } from '@/app/objectStorage'
import { NConfig } from '@/config/native'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { statements } from '@/db/statements'
import { hash } from '@/utils'
import { isFull } from '@/utils/fullPhone'
import { download } from '../transfers/downloads'
import { transformUriToPlusLocal, uniqueName } from './paths'
import { compressImage } from './pictures'
import { THUMBNAIL_SETTINGS } from './records'

const TABLE = 'T_IMAGE_MAP'

export interface ImageRow {
  /** Of the address by which a record names the picture. */
  id: string
  path: string
  thumbnail: string
}

const { sql } = DBUtils

/** Enters a picture that stands on the phone. The row comes last: what it names is there. */
export async function saveImageSource(
  path: string, key?: string | null, withThumb = false, transaction?: Transaction,
): Promise<ImageRow> {
  const thumbnail = withThumb ? `${NConfig.THUMBNAIL_PATH}${hash(path)}.jpg` : ''
  if (withThumb) await compressImage(path, { ...THUMBNAIL_SETTINGS, dst: thumbnail, overwrite: true })
  const row = { id: hash(key || uniqueName()), path, thumbnail }
  // A page looks up each of its pictures, among thousands.
  const entry = [statements.create(TABLE, Object.keys(row)), statements.index(TABLE, 'id'), statements.insert(TABLE, row)]
  await within(transaction, (handle) => handle.run(entry))
  return row
}

/** Never fails: what can't be looked up isn't there. */
export async function findImageSource(
  keys: string | null | undefined | readonly (string | null | undefined)[], transaction?: Transaction,
): Promise<ImageRow[]> {
  const known = [keys].flat().filter((key) => typeof key === 'string')
  const id = known.flatMap((key) => [hash(key), hash(REQUEST_URL.hosts.uploadHost + key)])
  if (!id.length) return []
  const { placeholder, values } = DBUtils.databaseWhereAnalyze({ id })
  // The index would put them in the order of their ids, but of several copies the first one counts.
  return sql.execute(`SELECT * FROM ${TABLE} WHERE ${placeholder} ORDER BY rowid`, values, transaction)
    .then(({ rows }) => DBUtils.DBRowsToArray<ImageRow>(rows), () => [])
}

async function fetchPicture(
  address: string, key?: string | null, transaction?: Transaction,
): Promise<string | null> {
  const { success: [picture], full } = await download(ApplicationEx.fillSourceHost(address))
  if (full) throw full
  if (picture) await saveImageSource(picture.file, key, true, transaction)
  return picture?.file ?? null
}

/**
 * Sets a field of the record to an address under which the page can show the picture: the phone's own copy, one that
 * is fetched now, or the fallback. It fails when a picture has come and can't be kept; on a full phone only where there
 * is no fallback.
 */
export async function bindImageSoure<Field extends string>(
  record: { [Name in Field]?: string | null }, field: Field, key: string | null | undefined, useThumb = false, fallback = '',
  address?: string | null, transaction?: Transaction,
): Promise<string> {
  const [row] = await findImageSource(key, transaction)
  const path = row ? row[useThumb ? 'thumbnail' : 'path'] : address && (await fetchPicture(address, key, transaction).catch((error: unknown) => {
    if (fallback && isFull(error)) return null
    throw error
  }))
  const shown = row || path ? transformUriToPlusLocal(path ?? '') : fallback
  record[field] = shown
  return shown
}
