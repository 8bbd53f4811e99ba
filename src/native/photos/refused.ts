import { shell, type Transaction } from '@shell'
import { isForeign } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'

/** Pictures that no phone could keep: they aren't fetched again, however many records name them. */
const TABLE = 'T_IMAGE_REFUSED'

interface RefusedPicture {
  /** The whole web address. */
  address: string
}

export const refusedAddresses = async (): Promise<Set<string>> =>
  new Set((await DBUtils.sql.select<RefusedPicture>(TABLE)).map(({ address }) => address))

/** Where nobody can look it up, the picture is worth another attempt. */
export const isRefused = (address: string, transaction?: Transaction): Promise<boolean> =>
  DBUtils.sql.select(TABLE, { address }, transaction).then(({ length }) => length > 0, () => false)

export const refusePicture = (address: string, transaction?: Transaction) =>
  DBUtils.saveRecords<RefusedPicture>(TABLE, 'address', { address }, transaction)

/**
 * What can't be read may be the answer of a network that wants a login first: the server is asked again. Somebody
 * else's isn't, since he could have it fetched for ever.
 */
const isHopeless = (name: string, address: string) =>
  name === 'TooLargeError' || (name === 'EncodingError' && isForeign(address))

/** Deals with a picture that has come and can't be kept; false when that is no fault of its own. */
export async function refuseUnkept(
  path: string, address: string, error: unknown, transaction?: Transaction,
): Promise<boolean> {
  const { name } = error as Error
  if (name !== 'TooLargeError' && name !== 'EncodingError') return false
  if (isHopeless(name, address)) await refusePicture(address, transaction)
  await shell.files.remove(path).catch(() => undefined)
  return true
}
