import { ApplicationEx } from '@/app/objectStorage'
import { isForeign } from '@/app/objectStorage/addresses'
import { Expansion } from '@/config/expansion'
import { distinct } from '@/utils'
import { inSlices } from '@/utils/slices'
import { download } from '../transfers/downloads'
import { transferPercent } from '../transfers/progress'
import { findCopies, roomForOthers, saveImageSource } from './imageCache'
import { refusedAddresses, refusePicture, refuseUnkept } from './refused'

/** An address's scheme, with its slashes, ends before this place. */
const SCHEME_LONGEST = 10
/** What a dead connection may cost at a time, in ms: each picture takes half a minute to fail. So long others may begin, too. */
const PATIENCE = 90_000
/** A plan takes some 70 MB while its thumbnail is made, and a weak network has to share itself among them. */
const AT_ONCE = 3

interface WantedPicture {
  /** The whole web address. */
  address: string
  /** By which it is found later. */
  cacheKey: string
}

/** What follows the file base or the address of the object storage, as records name a picture. */
function relativeAddress(address: string): string {
  const path = address.slice(address.indexOf('/', SCHEME_LONGEST) + 1)
  return Expansion.AliOSS.open ? path : path.slice(path.indexOf('/') + 1)
}

function wantedPicture(entry: string, keepUrl: boolean): WantedPicture {
  // By its path alone, somebody else's picture could take the place of one of ours.
  const isKey = keepUrl || !entry.startsWith('http') || isForeign(entry)
  return {
    address: keepUrl ? entry : ApplicationEx.fillSourceHost(entry),
    cacheKey: isKey ? entry : relativeAddress(entry),
  }
}

/** What is neither on the phone nor refused: the server's own pictures, and others, which may never come. */
async function stillWanted(pictures: WantedPicture[]) {
  const refused = await refusedAddresses()
  const wanted = await inSlices(pictures, async (slice) => {
    const copies = await findCopies(slice.map(({ cacheKey }) => cacheKey))
    return slice.filter(({ address, cacheKey }) => !copies.has(cacheKey) && !refused.has(address))
  })
  const foreign = new Set(await inSlices(wanted, (slice) => slice.filter(({ address }) => isForeign(address))))
  return { own: wanted.filter((picture) => !foreign.has(picture)), foreign: [...foreign] }
}

async function cachePicture(path: string, picture: WantedPicture) {
  try {
    await saveImageSource(path, picture.cacheKey, true)
  } catch (error) {
    if (!(await refuseUnkept(path, picture.address, error))) throw error
  }
}

/**
 * Answers how many have come, and how many of the server's own the network kept back. What can't be kept ends the others,
 * too.
 */
async function fetchPictures(
  { own, foreign }: Awaited<ReturnType<typeof stillWanted>>,
  report: (percent: number) => void,
) {
  const wanted = [...own, ...foreign]
  let room = foreign.length ? await roomForOthers() : 0
  /** Of each picture on its way: the part that has come. */
  const parts = new Map<WantedPicture, number>()
  let next = 0
  let done = 0
  let fetched = 0
  let settled = 0
  let reachedAt = Date.now()
  const tell = () => {
    const downloaded = [...parts.values()].reduce((sum, part) => sum + part, 0)
    report(transferPercent({ now: done, count: wanted.length, downloaded, total: 1 }))
  }
  async function fetchInTurn() {
    /** While a picture gets its thumbnail, the next one is on its way. */
    let keeping: Promise<unknown> = Promise.resolve()
    while (next < wanted.length && Date.now() - reachedAt <= PATIENCE) {
      const isOthers = next >= own.length
      const picture = wanted[next++]!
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
      // A dead connection fails sooner: this one was alive, or the phone has slept meanwhile.
      else if (Date.now() - begunAt > PATIENCE) reachedAt = Date.now()
      if (isTooLarge) await refusePicture(picture.address)
      await keeping
      // Each at once: whatever ends the rest, this one has not to be fetched again.
      if (stored) keeping = cachePicture(stored.file, picture)
      keeping.catch(() => undefined)
      fetched += Number(Boolean(stored))
      parts.delete(picture)
      done++
    }
    await keeping
  }
  const lines = Array.from({ length: AT_ONCE }, () =>
    fetchInTurn().finally(() => {
      next = wanted.length
    }),
  )
  await Promise.allSettled(lines)
  await Promise.all(lines)
  return { fetched, missing: own.length - settled }
}

/**
 * Fetches pictures ahead. `progress` hears numbers from 0 to 100. Answers how many have still to come; those that the
 * server doesn't have, or somebody else, are none of them.
 */
export async function downloadImg(
  addresses: readonly (string | null | undefined)[],
  keepUrl = false,
  progress?: (percent: number) => void,
): Promise<number> {
  // A hundred thousand rooms share a few plans.
  const asked = distinct(addresses).filter(
    (address): address is string => typeof address === 'string' && Boolean(address.trim()),
  )
  const named = await inSlices(asked, (slice) => slice.map((entry) => wantedPicture(entry, keepUrl)))
  const wanted = await stillWanted(distinct(named, 'cacheKey'))
  if (!wanted.own.length && !wanted.foreign.length) return 0
  const { fetched, missing } = await fetchPictures(wanted, (percent) => progress?.(0.9 * percent))
  // The last tenth stands for keeping them, which has happened on the way.
  for (let count = 1; count <= fetched; count++) progress?.((count / fetched) * 10 + 90)
  return missing
}
