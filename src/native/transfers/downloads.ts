import { type DownloadLimits, shell } from '@shell'
import { isForeign } from '@/app/objectStorage/addresses'
import { downloadedFile, downloadedPicture } from './files'
import type { DownloadProgress } from './progress'

export interface DownloadResult {
  success: {
    server: string
    downloadIndex: number
    /** The path of the file on the phone. */
    file: string
  }[]
  errors: string[]
  /** How many of the errors another attempt may mend: the network's, and the server's own trouble. */
  unreached: number
  /** One of the errors is a file beyond the limits, which will stay so. */
  isTooLarge: boolean
  /** Why the phone could not keep one that had come: it is full. */
  full?: unknown
}

const TOO_LARGE = 413

type Listener = (progress: DownloadProgress) => void

/** Characters escaped as in an address; what is escaped already stays. */
const escaped = (address: string) => encodeURI(address).replace(/%25([0-9a-f]{2})/gi, '%$1')

/** A query may hold what gives access, so no message names it. */
export const publicAddress = (address: string) => address.split('?')[0]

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
    result.errors.push(`'${publicAddress(server)}' download failure.`)
    if (status === 0 || Number(status) >= 500) result.unreached++
    if (status === TOO_LARGE) result.isTooLarge = true
  }
  return result
}

/** In bytes. Plans of a few dozen are large ones. */
const PICTURE_LARGEST = 100_000_000

/** What a picture of somebody else's server may take, in ms: a page waits for it, or the turn of pictures does. */
const FOREIGN_WITHIN = 120_000

/** Fetches pictures, one after another; an address that fails costs only its own picture. */
export function download(addresses: string | string[], progress?: Listener): Promise<DownloadResult> {
  return fetchAll(addresses, downloadedPicture, progress, (address) => ({
    size: PICTURE_LARGEST,
    ...(isForeign(address) && { time: FOREIGN_WITHIN, isForeign: true }),
  }))
}

async function isPage(file: string): Promise<boolean> {
  const start = await (await shell.files.read(file))?.slice(0, 100).text()
  return !/\.html?$/i.test(file) && /^\s*<(!doctype )?html/i.test(start ?? '')
}

/**
 * The same for documents, which keep their extension. One that has come is never fetched again: a page that a network shows
 * in its place doesn't count.
 */
export async function downloadFile(addresses: string | string[], progress?: Listener): Promise<DownloadResult> {
  const result = await fetchAll(addresses, downloadedFile, progress)
  for (const arrived of result.success) {
    if (!(await isPage(arrived.file))) continue
    await shell.files.remove(arrived.file)
    result.success = result.success.filter((other) => other !== arrived)
    result.errors.push(`A page came in the place of '${publicAddress(arrived.server)}'.`)
    result.unreached++
  }
  return result
}
