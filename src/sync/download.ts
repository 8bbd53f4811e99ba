import type { EndpointKey } from '@/config/requestUrl'
import { formatDate } from '@/utils'
import type { ReportProgress, SyncProject } from './area'
import { requestListWithPercent, requestList, receivedBytesPercent, type ReceivedBytes, type SliceOptions } from './ask'
import { createRecordChangedSinceCheck, countAcceptedChanges } from './changedHere'
import {
  readLastDownloadTime,
  readLastDownloadTimes,
  noteLastDownloadTime,
  noteLastDownloadTimes,
} from './lastDownloads'

const DAY = 86_400_000
/** Upper limits of the age groups, in ms. Projects whose last downloads are in the same age group share a request. */
const SPANS = [DAY, 7 * DAY, 30 * DAY, Infinity]

const PROJECTS = 'ProjectGuidList'
const SINCE = 'LastUpdateTime'
/** Requests leave out the field with this name: the server doesn't expect it. */
const UNSENT = 'CheckBatchGuidList'

export interface ProjectsContent {
  ProjectGuidList: string[]
}

export const contentForProjects = (projects: readonly SyncProject[] | null): ProjectsContent => ({
  ProjectGuidList: (projects ?? []).map(({ ProID }) => ProID),
})

/**
 * Content of a request: the ids of projects or other owners in the field `listKey`, and other fields that the server
 * expects.
 */
export type DownloadContent = Record<string, unknown>

export interface ChangesDownload<Row, Result> extends SliceOptions {
  content: DownloadContent
  action: EndpointKey
  /** The name under which the phone notes the times of the last downloads. */
  group: string
  /**
   * Field of the content with the ids of the owners: projects, organisations or batches. A list without owners has one
   * invented id.
   */
  listKey?: string
  timeKey?: string
  store(rows: Row[]): Promise<Result[]>
  /**
   * Returns the id of a row's record. Needed if users can change these records on this phone: when a record changes
   * during the download, its row isn't stored, and the next download requests it again.
   */
  idOf?(row: Row): string
  /**
   * The key column by which the rows are sorted before they are stored. For very long lists: in the order of the index
   * the database writes only a tenth as much.
   */
  sortedBy?: string
}

interface Batch {
  owners: string[]
  since: number | null
}

/**
 * Groups the owners by the age of their last download, so that many different times need only a few requests. New
 * owners come first.
 */
export function groupOwnersByLastDownload(times: ReadonlyMap<string, number | null>, now: number): Batch[] {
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
  const batches = groupOwnersByLastDownload(readLastDownloadTimes(group, ownersIn(content, listKey)), Date.now())
  if (!batches.length) return [{ [listKey]: [] }]
  return batches.map(({ owners, since }) => ({
    ...(listKey !== UNSENT && { [listKey]: owners }),
    [timeKey]: since === null ? null : formatDate(new Date(since), 'yyyy/MM/dd hh:mm:ss'),
    ...Object.fromEntries(rest),
  }))
}

/**
 * Sends all requests at the same time and returns their responses. If one fails, throws after the others have ended.
 */
async function askForAll<Row>(
  action: EndpointKey,
  contents: DownloadContent[],
  report?: ReportProgress,
  sortedBy?: string,
) {
  const received: ReceivedBytes[] = []
  const outcomes = await Promise.allSettled(
    contents.map((PostContent, index) =>
      requestList<Row>(
        action,
        { PostContent },
        (state) => {
          received[index] = state
          // Can exceed 100: compressed responses have no total, but their bytes count as received.
          if (Object.keys(received).length === contents.length) report?.(Math.min(100, receivedBytesPercent(received)))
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
 * Downloads and stores what has changed for each owner since its last download, and returns the results of `store`.
 * Notes the new time only when all rows are stored, so that missing rows are requested again.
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
  report?: ReportProgress,
): Promise<Result[]> {
  const changes = countAcceptedChanges()
  const answers = await askForAll<Row>(action, requestsFor(content, group, listKey, timeKey), report, sortedBy)
  const results: Result[][] = []
  let isWhole = true
  for (const answer of answers) {
    const storeCurrent = (rows: Row[]) => {
      const isOutdated = createRecordChangedSinceCheck(changes)
      const current = idOf ? rows.filter((row) => !isOutdated(idOf(row))) : rows
      isWhole &&= current.length === rows.length
      return store(current)
    }
    results.push(await answer.eachSlice(storeCurrent, options))
  }
  if (isWhole)
    noteLastDownloadTimes(group, ownersIn(content, listKey), Math.min(...answers.map(({ nextSince }) => nextSince)))
  return results.flat()
}

/**
 * Downloads the rows that have changed for each id in `content[listKey]`, by default for each project. Notes the time
 * of the download before the caller stores the rows: rows that he fails to store are not requested again.
 */
export const commonPost = <Row>(
  content: DownloadContent,
  action: EndpointKey,
  group: string,
  listKey?: string,
  progress?: ReportProgress,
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
  /** The name under which the phone notes the time of the last download. */
  list: string
  /**
   * Returns the request content. `since` is the time of the last download. If absent, the content is `since` itself.
   */
  content?: (since: string | null) => unknown
  store(rows: Row[]): Promise<Result[]>
}

/** Downloads and stores what has changed in a list that is the same for all projects. */
export async function downloadListChanges<Row, Result>(
  { action, list, content, store, ...options }: ListDownload<Row, Result>,
  report?: ReportProgress,
): Promise<Result[]> {
  const time = readLastDownloadTime(list)
  const since = time === null ? null : new Date(time).toISOString()
  const answer = await requestListWithPercent<Row>(action, { PostContent: content ? content(since) : since }, report)
  const results = await answer.eachSlice(store, options)
  noteLastDownloadTime(list, answer.nextSince)
  return results
}
