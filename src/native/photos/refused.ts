import { shell, type Transaction } from '@shell'
import { isForeign } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'

/** Pictures that no phone could keep: they aren't fetched again, or not for a while, however many records name them. */
const TABLE = 'T_IMAGE_REFUSED'

interface RefusedPicture {
  /** The whole web address. */
  address: string
  /** In ms since 1970; without it for good. */
  until?: number | null
}

const DAY = 24 * 60 * 60 * 1000

const holds = ({ until }: RefusedPicture) => !until || until > Date.now()

export const refusedAddresses = async (): Promise<Set<string>> =>
  new Set((await DBUtils.sql.select<RefusedPicture>(TABLE)).filter(holds).map(({ address }) => address))

/** Where nobody can look it up, the picture is worth another attempt. */
export const isRefused = (address: string, transaction?: Transaction): Promise<boolean> =>
  DBUtils.sql.select<RefusedPicture>(TABLE, { address }, transaction).then(
    (rows) => rows.some(holds),
    () => false,
  )

export const refusePicture = (address: string, transaction?: Transaction, until: number | null = null) =>
  DBUtils.saveRecords<RefusedPicture>(TABLE, 'address', { address, until }, transaction)

/**
 * Deals with a picture that has come and can't be kept; false when that is no fault of its own. What can't be read may be
 * the answer of a network that wants a login first, or of a phone short of memory: the server is asked again, somebody
 * else's only once a day.
 */
export async function refuseUnkept(
  path: string,
  address: string,
  error: unknown,
  transaction?: Transaction,
): Promise<boolean> {
  const { name } = error as Error
  if (name !== 'TooLargeError' && name !== 'EncodingError') return false
  if (name === 'TooLargeError') await refusePicture(address, transaction)
  else if (isForeign(address)) await refusePicture(address, transaction, Date.now() + DAY)
  await shell.files.remove(path).catch(() => undefined)
  return true
}
