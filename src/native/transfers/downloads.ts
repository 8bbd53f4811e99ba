import { type DownloadLimits, shell } from '@shell'
import { isExternalAddress } from '@/app/objectStorage/addresses'
import { downloadedFilePath, downloadedPicturePath } from './files'
import type { DownloadProgress } from './progress'

export interface DownloadResult {
  success: {
    server: string
    downloadIndex: number
    /** The path of the file on the phone. */
    file: string
  }[]
  errors: string[]
  /**
   * The number of files that failed because of the connection or a server fault (status 5xx). Another attempt may
   * succeed.
   */
  unreached: number
  /** A file exceeds the size limit: another attempt would fail, too. */
  isTooLarge: boolean
  /** The error of a phone that couldn't save a downloaded file, mostly because it is full. */
  full?: unknown
}

const TOO_LARGE = 413

type Listener = (progress: DownloadProgress) => void

/** Escapes characters that an address can't hold; keeps those that are escaped already. */
const escaped = (address: string) => encodeURI(address).replace(/%25([0-9a-f]{2})/gi, '%$1')

/** The address without its query, for messages and logs: a query may hold a login token. */
export const addressWithoutQuery = (address: string) => address.split('?')[0]

async function fetchAll(
  addresses: string | string[],
  pathFor: (address: string) => string,
  progress?: Listener,
  limitsFor: (address: string) => DownloadLimits = () => ({}),
) {
  if (!addresses) throw new Error('create download mission failure. param1 type only for string or Array')
  const list = [addresses].flat()
  const result: DownloadResult = { success: [], errors: [], unreached: 0, isTooLarge: false }
  for (const [now, server] of list.entries()) {
    const file = pathFor(server)
    const status = await shell.transfers
      .download(
        escaped(server),
        file,
        (downloaded, total) => progress?.({ now, count: list.length, downloaded, total }),
        limitsFor(server),
      )
      .catch((error: unknown) => {
        result.full = error
        return null
      })
    if (status === 200) {
      result.success.push({ server, downloadIndex: now, file })
      continue
    }
    result.errors.push(`'${addressWithoutQuery(server)}' download failure.`)
    if (status === 0 || Number(status) >= 500) result.unreached++
    if (status === TOO_LARGE) result.isTooLarge = true
  }
  return result
}

/** 100 MB. Even large plans have only a few dozen. */
const MAX_PICTURE_BYTES = 100_000_000

/** In ms: the time limit for a picture from a foreign server, since a page or other downloads wait for it. */
const FOREIGN_WITHIN = 120_000

/** Downloads pictures one after another. One that fails doesn't stop the others. */
export function download(addresses: string | string[], progress?: Listener): Promise<DownloadResult> {
  return fetchAll(addresses, downloadedPicturePath, progress, (address) => ({
    size: MAX_PICTURE_BYTES,
    ...(isExternalAddress(address) && { time: FOREIGN_WITHIN, isForeign: true }),
  }))
}

async function isPage(file: string): Promise<boolean> {
  const start = await (await shell.files.read(file))?.slice(0, 100).text()
  return !/\.html?$/i.test(file) && /^\s*<(!doctype )?html/i.test(start ?? '')
}

/**
 * Downloads documents, which keep their file extension. Drops a web page that came instead, such as the login page of a
 * Wi-Fi: it would be taken for the document from then on.
 */
export async function downloadFile(addresses: string | string[], progress?: Listener): Promise<DownloadResult> {
  const result = await fetchAll(addresses, downloadedFilePath, progress)
  for (const arrived of result.success) {
    if (!(await isPage(arrived.file))) continue
    await shell.files.remove(arrived.file)
    result.success = result.success.filter((other) => other !== arrived)
    result.errors.push(`A page came in the place of '${addressWithoutQuery(arrived.server)}'.`)
    result.unreached++
  }
  return result
}
