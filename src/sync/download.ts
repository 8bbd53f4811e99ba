import type { EndpointKey } from '@/config/requestUrl'
import { formatDate } from '@/utils'
import type { Report } from './area'
import { askForList } from './ask'
import { lastDownload, lastDownloadsOf, noteDownload, noteDownloadsOf } from './lastDownloads'

const DAY = 86_400_000
/** Owners whose last downloads lie in one of these spans are asked for together, from the earliest time on. */
const SPANS = [DAY, 7 * DAY, 30 * DAY, Infinity]

export interface ChangesDownload<Row> {
  action: EndpointKey
  /** Under this name the times of the last downloads are kept. */
  group: string
  /** Projects, organisations or batches; one invented name stands for a whole list. */
  owners: readonly string[]
  /** The request's fields for the owners and for the time. Without the first, the owners aren't sent. */
  ownersField?: string
  timeField?: string
  fields?: Record<string, unknown>
  store(rows: Row[]): Promise<unknown>
}

interface Batch {
  owners: string[]
  since: number | null
}

/** However many different times the owners have, it comes to a handful of requests. */
export function batchesOf(times: ReadonlyMap<string, number | null>, now: number): Batch[] {
  const batches = new Map<number | null, Batch>()
  for (const [owner, time] of times) {
    const span = time === null ? null : SPANS.findIndex((length) => now - time < length)
    const batch = batches.get(span) ?? { owners: [], since: time }
    batch.owners.push(owner)
    if (time !== null) batch.since = Math.min(time, batch.since ?? time)
    batches.set(span, batch)
  }
  return [...batches.values()]
}

/** Each part's progress counts alike. */
export function shares(count: number, report: Report): Report[] {
  const done = Array.from({ length: count }, () => 0)
  return done.map((_, index) => (percent) => {
    done[index] = percent
    report(Math.trunc(done.reduce((sum, each) => sum + each, 0) / count))
  })
}

/**
 * Fetches what changed since the last time, for each owner, and stores it. The time moves on only when all rows of an
 * answer are stored, so that whatever was cut off is asked for again.
 */
export async function downloadChanges<Row>(download: ChangesDownload<Row>, report: Report = () => undefined) {
  const { action, group, owners, ownersField, timeField = 'LastUpdateTime', fields, store } = download
  const batches = batchesOf(lastDownloadsOf(group, owners), Date.now())
  const reports = shares(batches.length, report)
  const outcomes = await Promise.allSettled(batches.map(async (batch, index) => {
    const content = {
      ...(ownersField && { [ownersField]: batch.owners }),
      [timeField]: batch.since === null ? null : formatDate(new Date(batch.since), 'yyyy/MM/dd hh:mm:ss'),
      ...fields,
    }
    const answer = await askForList<Row>(action, content, reports[index])
    await answer.eachSlice(store)
    noteDownloadsOf(group, batch.owners, answer.askedAt)
  }))
  const failure = outcomes.find((outcome) => outcome.status === 'rejected')
  if (failure) throw failure.reason
}

export interface ListDownload<Row> {
  action: EndpointKey
  /** Under this name the time of the last download is kept. */
  list: string
  /** Makes the request's content of that time; without it the time is the whole content. */
  content?: (since: string | null) => unknown
  store(rows: Row[]): Promise<unknown>
}

/** The same for a list that everybody shares. */
export async function downloadListChanges<Row>({ action, list, content, store }: ListDownload<Row>, report?: Report) {
  const time = lastDownload(list)
  const since = time === null ? null : new Date(time).toISOString()
  const answer = await askForList<Row>(action, content ? content(since) : since, report)
  await answer.eachSlice(store)
  noteDownload(list, answer.askedAt)
}
