import type { EndpointKey } from '@/config/requestUrl'
import { formatDate } from '@/utils'
import type { Report, SyncProject } from './area'
import { askAlone, askForList, percentOf, type Received, type SliceOptions } from './ask'
import { changedSince, changesSoFar } from './changedHere'
import { lastDownload, lastDownloadsOf, noteDownload, noteDownloadsOf } from './lastDownloads'

const DAY = 86_400_000
/** Owners whose last downloads lie in one of these spans are asked for together, from the earliest time on. */
const SPANS = [DAY, 7 * DAY, 30 * DAY, Infinity]

const PROJECTS = 'ProjectGuidList'
const SINCE = 'LastUpdateTime'
/** Stands for one whole list, whose actions want to hear nothing but the time. */
const UNSENT = 'CheckBatchGuidList'

export interface OfProjects {
  ProjectGuidList: string[]
}

export const contentFor = (projects: readonly SyncProject[] | null): OfProjects => ({
  ProjectGuidList: (projects ?? []).map(({ ProID }) => ProID),
})

/** What goes to the server: the owners under their key, and whatever else it wants to know. */
export type DownloadContent = Record<string, unknown>

export interface ChangesDownload<Row, Result> extends SliceOptions {
  content: DownloadContent
  action: EndpointKey
  /** Under this name the times of the last downloads are kept. */
  group: string
  /** The content's field for the owners: projects, organisations or batches. One invented id stands for a whole list. */
  listKey?: string
  timeKey?: string
  store(rows: Row[]): Promise<Result[]>
  /**
   * The id of the record that a row brings, where people change such records on this phone. What they have changed since
   * the phone asked isn't taken back: the next download brings these rows, and all others, from the same time on.
   */
  idOf?(row: Row): string
  /**
   * The key of rows that may be a hundred thousand and whose readers put them in order themselves: in the order of its
   * index they are stored with a tenth of the writing.
   */
  sortedBy?: string
}

interface Batch {
  owners: string[]
  since: number | null
}

/** However many different times the owners have, it comes to a handful of requests; the new ones come first. */
export function batchesOf(times: ReadonlyMap<string, number | null>, now: number): Batch[] {
  const batches = new Map<number | null, Batch>([[null, { owners: [], since: null }]])
  for (const [owner, time] of times) {
    const span = time === null ? null : SPANS.findIndex((length) => now - time < length)
    const batch = batches.get(span) ?? { owners: [], since: time }
    batch.owners.push(owner)
    if (time !== null) batch.since = Math.min(time, batch.since ?? time)
    batches.set(span, batch)
  }
  return [...batches.values()].filter(({ owners }) => owners.length)
}

const ownersIn = (content: DownloadContent, listKey: string) => (content[listKey] ?? []) as string[]

function requestsFor(content: DownloadContent, group: string, listKey: string, timeKey: string): DownloadContent[] {
  if (content[timeKey]) return [content]
  const rest = Object.entries(content).filter(([field]) => field !== listKey && field !== timeKey)
  const batches = batchesOf(lastDownloadsOf(group, ownersIn(content, listKey)), Date.now())
  if (!batches.length) return [{ [listKey]: [] }]
  return batches.map(({ owners, since }) => ({
    ...(listKey !== UNSENT && { [listKey]: owners }),
    [timeKey]: since === null ? null : formatDate(new Date(since), 'yyyy/MM/dd hh:mm:ss'),
    ...Object.fromEntries(rest),
  }))
}

/** Sends the requests together; answers when all of them have been answered. */
async function askForAll<Row>(action: EndpointKey, contents: DownloadContent[], report?: Report, sortedBy?: string) {
  const received: Received[] = []
  const outcomes = await Promise.allSettled(
    contents.map((PostContent, index) =>
      askForList<Row>(
        action,
        { PostContent },
        (state) => {
          received[index] = state
          // What comes packed has no total, and adds to the sum of those that have one.
          if (Object.keys(received).length === contents.length) report?.(Math.min(100, percentOf(received)))
        },
        sortedBy,
      ),
    ),
  )
  const failure = outcomes.find((outcome) => outcome.status === 'rejected')
  if (failure) throw failure.reason
  report?.(100)
  return outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []))
}

/**
 * Fetches what changed since the last time, for each owner, and stores it. The time moves on only when all rows are
 * stored, so that whatever was cut off is asked for again. Answers what `store` made of the rows.
 */
export async function downloadChanges<Row, Result>(
  {
    content,
    action,
    group,
    listKey = PROJECTS,
    timeKey = SINCE,
    store,
    idOf,
    sortedBy,
    ...options
  }: ChangesDownload<Row, Result>,
  report?: Report,
): Promise<Result[]> {
  const changes = changesSoFar()
  const answers = await askForAll<Row>(action, requestsFor(content, group, listKey, timeKey), report, sortedBy)
  const results: Result[][] = []
  let isWhole = true
  for (const answer of answers) {
    const storeCurrent = (rows: Row[]) => {
      const isOutdated = changedSince(changes)
      const current = idOf ? rows.filter((row) => !isOutdated(idOf(row))) : rows
      isWhole &&= current.length === rows.length
      return store(current)
    }
    results.push(await answer.eachSlice(storeCurrent, options))
  }
  if (isWhole) noteDownloadsOf(group, ownersIn(content, listKey), Math.min(...answers.map(({ askedAt }) => askedAt)))
  return results.flat()
}

/** The same for who stores the rows himself: the time has moved on when they are handed over. */
export const commonPost = <Row>(
  content: DownloadContent,
  action: EndpointKey,
  group: string,
  listKey?: string,
  progress?: Report,
  timeKey?: string,
): Promise<Row[]> =>
  downloadChanges<Row, Row>(
    {
      content,
      action,
      group,
      listKey: listKey || PROJECTS,
      timeKey: timeKey || SINCE,
      store: (rows) => Promise.resolve(rows),
    },
    progress,
  )

export interface ListDownload<Row, Result> extends SliceOptions {
  action: EndpointKey
  /** Under this name the time of the last download is kept. */
  list: string
  /** Makes the request's content of that time; without it the time is the whole content. */
  content?: (since: string | null) => unknown
  store(rows: Row[]): Promise<Result[]>
}

/** The same for a list that everybody shares. */
export async function downloadListChanges<Row, Result>(
  { action, list, content, store, ...options }: ListDownload<Row, Result>,
  report?: Report,
): Promise<Result[]> {
  const time = lastDownload(list)
  const since = time === null ? null : new Date(time).toISOString()
  const answer = await askAlone<Row>(action, { PostContent: content ? content(since) : since }, report)
  const results = await answer.eachSlice(store, options)
  noteDownload(list, answer.askedAt)
  return results
}
