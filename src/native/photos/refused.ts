import { shell, type Transaction } from '@shell'
import { isExternalAddress } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'

/** Table of pictures that can't be saved on a phone: they are not fetched again, or only after some time. */
const TABLE = 'T_IMAGE_REFUSED'

interface RefusedPicture {
  /** The full web address. */
  address: string
  /** In ms since 1970; null or missing means for ever. */
  until?: number | null
}

const DAY = 24 * 60 * 60 * 1000

const holds = ({ until }: RefusedPicture) => !until || until > Date.now()

export const readRefusedPictureAddresses = async (): Promise<Set<string>> =>
  new Set((await DBUtils.sql.select<RefusedPicture>(TABLE)).filter(holds).map(({ address }) => address))

/** False also when the lookup fails: the picture is fetched once more then. */
export const isPictureRefused = (address: string, transaction?: Transaction): Promise<boolean> =>
  DBUtils.sql.select<RefusedPicture>(TABLE, { address }, transaction).then(
    (rows) => rows.some(holds),
    () => false,
  )

export const noteRefusedPicture = (address: string, transaction?: Transaction, until: number | null = null) =>
  DBUtils.saveRecords<RefusedPicture>(TABLE, 'address', { address, until }, transaction)

/**
 * Deletes a downloaded picture that can't be saved, and notes not to fetch it again; returns false when the picture
 * isn't the reason. An unreadable file may be the login page of a Wi-Fi: our server is asked again next time, a foreign
 * one after a day.
 */
export async function noteUnusablePicture(
  path: string,
  address: string,
  error: unknown,
  transaction?: Transaction,
): Promise<boolean> {
  const { name } = error as Error
  if (name !== 'TooLargeError' && name !== 'EncodingError') return false
  if (name === 'TooLargeError') await noteRefusedPicture(address, transaction)
  else if (isExternalAddress(address)) await noteRefusedPicture(address, transaction, Date.now() + DAY)
  await shell.files.remove(path).catch(() => undefined)
  return true
}
