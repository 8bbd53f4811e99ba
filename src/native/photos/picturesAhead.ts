import { ApplicationEx } from '@/app/objectStorage'
import { isExternalAddress } from '@/app/objectStorage/addresses'
import { Expansion } from '@/config/expansion'
import { distinct } from '@/utils'
import { processRowsInSlices } from '@/utils/slices'
import { download } from '../transfers/downloads'
import { transferPercent } from '../transfers/progress'
import { findPictureCopies, readBytesLeftForForeignPictures, saveImageSource } from './imageCache'
import { readRefusedPictureAddresses, noteRefusedPicture, noteUnusablePicture } from './refused'

/** The first "/" behind this index ends the host: it skips the slashes of "https://". */
const MAX_SCHEME_LENGTH = 10
/**
 * In ms. No further download begins when the server hasn't answered for this time: on a dead connection each picture
 * takes half a minute to fail.
 */
const PATIENCE = 90_000
/**
 * Pictures fetched at the same time. More would use too much memory (70 MB for the thumbnail of a plan) and share a
 * weak network too widely.
 */
const AT_ONCE = 3

interface WantedPicture {
  /** The full web address. */
  address: string
  /** The address under which the phone registers its copy. */
  cacheKey: string
}

/**
 * The address as records write it: without the host and, where our server keeps the files, without its first folder.
 */
function relativeAddress(address: string): string {
  const path = address.slice(address.indexOf('/', MAX_SCHEME_LENGTH) + 1)
  return Expansion.AliOSS.open ? path : path.slice(path.indexOf('/') + 1)
}

function wantedPicture(entry: string, keepUrl: boolean): WantedPicture {
  // Foreign pictures keep the full address as their key: by its path alone, one could replace a picture of our server.
  const isKey = keepUrl || !entry.startsWith('http') || isExternalAddress(entry)
  return {
    address: keepUrl ? entry : ApplicationEx.fillSourceHost(entry),
    cacheKey: isKey ? entry : relativeAddress(entry),
  }
}

/** Returns the pictures that are neither on the phone nor refused: `own` from our server, `foreign` from others. */
async function stillWanted(pictures: WantedPicture[]) {
  const refused = await readRefusedPictureAddresses()
  const wanted = await processRowsInSlices(pictures, async (slice) => {
    const copies = await findPictureCopies(slice.map(({ cacheKey }) => cacheKey))
    return slice.filter(({ address, cacheKey }) => !copies.has(cacheKey) && !refused.has(address))
  })
  const foreign = new Set(
    await processRowsInSlices(wanted, (slice) => slice.filter(({ address }) => isExternalAddress(address))),
  )
  return { own: wanted.filter((picture) => !foreign.has(picture)), foreign: [...foreign] }
}

async function cachePicture(path: string, picture: WantedPicture) {
  try {
    await saveImageSource(path, picture.cacheKey, true)
  } catch (error) {
    if (!(await noteUnusablePicture(path, picture.address, error))) throw error
  }
}

/**
 * Returns how many pictures have come, and how many of our server's are missing because of the network. Stops and
 * throws when the phone can't save a usable picture.
 */
async function fetchPictures(
  { own, foreign }: Awaited<ReturnType<typeof stillWanted>>,
  report: (percent: number) => void,
) {
  const pictures = [...own, ...foreign]
  let room = foreign.length ? await readBytesLeftForForeignPictures() : 0
  /** The share of each running download that has arrived, from 0 to 1. */
  const parts = new Map<WantedPicture, number>()
  let next = 0
  let done = 0
  let fetched = 0
  let settled = 0
  let reachedAt = Date.now()
  const tell = () => {
    const downloaded = [...parts.values()].reduce((sum, part) => sum + part, 0)
    report(transferPercent({ now: done, count: pictures.length, downloaded, total: 1 }))
  }
  async function fetchInTurn() {
    /** Saves the previous picture while the next one is being fetched. */
    let keeping: Promise<unknown> = Promise.resolve()
    while (next < pictures.length && Date.now() - reachedAt <= PATIENCE) {
      const isOthers = next >= own.length
      const picture = pictures[next++]!
      if (isOthers && room <= 0) break
      const begunAt = Date.now()
      let come = 0
      const {
        success: [stored],
        unreached,
        full,
        isTooLarge,
      } = await download(picture.address, ({ downloaded, total }) => {
        come = downloaded
        parts.set(picture, total && downloaded / total)
        tell()
      })
      if (full) throw full
      if (isOthers) room -= come
      else if (!unreached) {
        reachedAt = Date.now()
        settled++
      }
      // Restarts the time limit after a download longer than `PATIENCE`: a dead connection fails sooner, so the network
      // was only slow, or the phone has slept.
      else if (Date.now() - begunAt > PATIENCE) reachedAt = Date.now()
      if (isTooLarge) await noteRefusedPicture(picture.address)
      await keeping
      // Saves each picture at once, so that it needn't be fetched again if a later one fails.
      if (stored) keeping = cachePicture(stored.file, picture)
      keeping.catch(() => undefined)
      fetched += Number(Boolean(stored))
      parts.delete(picture)
      done++
    }
    await keeping
  }
  const running = Array.from({ length: AT_ONCE }, () =>
    fetchInTurn().finally(() => {
      next = pictures.length
    }),
  )
  await Promise.allSettled(running)
  await Promise.all(running)
  return { fetched, missing: own.length - settled }
}

/**
 * Downloads pictures for the time without a network. `progress` gets numbers from 0 to 100. Returns how many of our
 * server's pictures are still missing because of the network. With `keepUrl`, stores each picture under its
 * unchanged address; otherwise addresses of our server lose their host.
 */
export async function downloadImg(
  addresses: readonly (string | null | undefined)[],
  keepUrl = false,
  progress?: (percent: number) => void,
): Promise<number> {
  // Drops repeated addresses first: a hundred thousand rooms share a few plans.
  const asked = distinct(addresses).filter(
    (address): address is string => typeof address === 'string' && Boolean(address.trim()),
  )
  const named = await processRowsInSlices(asked, (slice) => slice.map((entry) => wantedPicture(entry, keepUrl)))
  const wanted = await stillWanted(distinct(named, 'cacheKey'))
  if (!wanted.own.length && !wanted.foreign.length) return 0
  const { fetched, missing } = await fetchPictures(wanted, (percent) => progress?.(0.9 * percent))
  // Reports the last tenth at once: it stands for saving the pictures, which is done by now.
  for (let count = 1; count <= fetched; count++) progress?.((count / fetched) * 10 + 90)
  return missing
}
