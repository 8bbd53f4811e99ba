import { shell } from '@shell'
import { createRequestBody, http, type RequestFields, type ResponseObject } from '@/app/request'
import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import { waitForIdle } from '@/utils/hasTime'
import { pause } from '@/utils/pause'
import type { ReportProgress } from './area'
import { RowSlices, parseResponseInSlices, slicedRequestConfig, readAllRowsOfSlicedLists } from './slices'

/**
 * In ms. Each download asks for changes from this much earlier, so that none is missed: clocks disagree by seconds, and
 * records change while the server answers.
 */
const OVERLAP = 3 * 60_000

/** Received bytes of a response; `total` is 0 when the server doesn't tell it. */
export interface ReceivedBytes {
  loaded: number
  total: number
}

export interface SliceOptions {
  /**
   * For a response that is one object with long lists: passes these lists on as `RowSlices`, without reading all their
   * rows.
   */
  inSlices?: boolean
}

export interface LongListResponse<Row> {
  /** In ms: the next download must ask for changes since this time. By the server's clock, if the response tells it. */
  nextSince: number
  /**
   * Passes the rows to `use` in slices, and returns all its results. A response that is one object counts as one row.
   */
  eachSlice<Result>(use: (rows: Row[]) => Promise<Result[]>, options?: SliceOptions): Promise<Result[]>
}

function changesSince({ sentAt, taken }: { sentAt: number; taken: number }, date: unknown): number {
  const serverTime = typeof date === 'string' ? Date.parse(date) : NaN
  return (Number.isNaN(serverTime) ? sentAt : serverTime - taken) - OVERLAP
}

/** The received part of all responses together, in whole percent; 0 while no total is known. */
export function receivedBytesPercent(received: readonly ReceivedBytes[]): number {
  const sum = (field: keyof ReceivedBytes) => received.reduce((all, each) => all + each[field], 0)
  const total = sum('total')
  return total ? Math.trunc((sum('loaded') / total) * 100) : 0
}

/** Requests a list that may be very long: `eachSlice` of the result reads it in slices. */
export async function requestList<Row>(
  action: EndpointKey,
  fields: RequestFields,
  progress: (received: ReceivedBytes) => void,
  sortedBy?: string,
): Promise<LongListResponse<Row>> {
  const sentAt = Date.now()
  // Measures the duration without the date, which phones often set just when they find a network again.
  const begun = performance.now()
  const { data, headers } = await http.post<ResponseObject>(REQUEST_URL.get(action)!, createRequestBody(fields), {
    ...slicedRequestConfig({ sortedBy }),
    onDownloadProgress: ({ loaded, total = 0 }) => progress({ loaded, total }),
  })
  const content = data.PostContent
  return {
    nextSince: changesSince({ sentAt, taken: performance.now() - begun }, headers.date),
    async eachSlice<Result>(use: (rows: Row[]) => Promise<Result[]>, { inSlices }: SliceOptions = {}) {
      if (content instanceof RowSlices) return (content as RowSlices<Row>).each(use)
      const isEmpty = !content || !Object.keys(content).length
      return isEmpty ? [] : use([(inSlices ? content : await readAllRowsOfSlicedLists(content)) as Row])
    },
  }
}

/** Requests a list and reports the progress in percent; 100 means that the response has arrived. */
export async function requestListWithPercent<Row>(action: EndpointKey, fields: RequestFields, report?: ReportProgress) {
  const answer = await requestList<Row>(action, fields, (received) => report?.(receivedBytesPercent([received])))
  report?.(100)
  return answer
}

async function listsIn<Lists extends object>({ PostContent }: ResponseObject<Lists | null>): Promise<Partial<Lists>> {
  const lists: Record<string, unknown> = {}
  for (const [name, list] of Object.entries(PostContent ?? {}))
    lists[name] = list instanceof RowSlices ? await list.all(waitForIdle) : list
  return lists as Partial<Lists>
}

/** In ms. A network that brings no response within this time counts as weak. */
const WEAK = 2000

/**
 * Requests long lists that are needed only later, and reads them when the browser has time, so that the page appears
 * first. If the request fails or takes longer than two seconds, returns an earlier response from the cache, if there is
 * one.
 */
export async function requestListsInBackground<Lists extends object>(action: EndpointKey, PostContent: unknown) {
  const fields = createRequestBody({ PostContent })
  const name = [action, fields.Token, PostContent].join()
  let content: Blob
  const hear = (answer: Blob) => {
    content = answer
  }
  const coming = http
    .post<ResponseObject<Lists | null>>(REQUEST_URL.get(action)!, fields, slicedRequestConfig({ hear }))
    .then(({ data }) => {
      shell.cacheResponse(name, content)
      return data
    })
  const kept = shell.cachedResponse(name)
  if (!kept) return listsIn(await coming)
  const newest = await Promise.race([coming.catch(() => null), pause(WEAK)])
  return listsIn(newest ?? ((await parseResponseInSlices(kept)) as ResponseObject<Lists | null>))
}
