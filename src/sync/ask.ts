import { shell } from '@shell'
import { getRequestObject, http, type RequestFields, type ResponseObject } from '@/app/request'
import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import { hasTime } from '@/utils/hasTime'
import { pause } from '@/utils/pause'
import type { Report } from './area'
import { RowSlices, sliceContent, sliced, withRows } from './slices'

/** What the server changed while it was answering, and clocks that disagree by seconds, fall into this span. */
const OVERLAP = 3 * 60_000

/** Bytes of an answer; the total is 0 where the server doesn't tell it. */
export interface Received {
  loaded: number
  total: number
}

export interface SliceOptions {
  /** The answer is a record of lists that may be long: they come as `RowSlices`. */
  inSlices?: boolean
}

export interface ListAnswer<Row> {
  /** From which time the next download has to ask for changes, by the server's clock where it is known. */
  askedAt: number
  /** See `RowSlices.each`. A record counts as one row. */
  eachSlice<Result>(use: (rows: Row[]) => Promise<Result[]>, options?: SliceOptions): Promise<Result[]>
}

function changesSince({ sentAt, taken }: { sentAt: number; taken: number }, date: unknown): number {
  const serverTime = typeof date === 'string' ? Date.parse(date) : NaN
  return (Number.isNaN(serverTime) ? sentAt : serverTime - taken) - OVERLAP
}

/** A whole number of percent; 0 as long as nobody knows. */
export function percentOf(received: readonly Received[]): number {
  const sum = (field: keyof Received) => received.reduce((all, each) => all + each[field], 0)
  const total = sum('total')
  return total ? Math.trunc((sum('loaded') / total) * 100) : 0
}

/** Asks for a list that may be long. */
export async function askForList<Row>(
  action: EndpointKey,
  fields: RequestFields,
  progress: (received: Received) => void,
  sortedBy?: string,
): Promise<ListAnswer<Row>> {
  const sentAt = Date.now()
  // Phones set their date just when they find a network again: by it the answer might come years later, or first.
  const begun = performance.now()
  const { data, headers } = await http.post<ResponseObject>(REQUEST_URL.get(action)!, getRequestObject(fields), {
    ...sliced({ sortedBy }),
    onDownloadProgress: ({ loaded, total = 0 }) => progress({ loaded, total }),
  })
  const content = data.PostContent
  return {
    askedAt: changesSince({ sentAt, taken: performance.now() - begun }, headers.date),
    async eachSlice<Result>(use: (rows: Row[]) => Promise<Result[]>, { inSlices }: SliceOptions = {}) {
      if (content instanceof RowSlices) return (content as RowSlices<Row>).each(use)
      const isEmpty = !content || !Object.keys(content).length
      return isEmpty ? [] : use([(inSlices ? content : await withRows(content)) as Row])
    },
  }
}

/** The same with its progress in percent: 100 says that the answer has come. */
export async function askAlone<Row>(action: EndpointKey, fields: RequestFields, report?: Report) {
  const answer = await askForList<Row>(action, fields, (received) => report?.(percentOf([received])))
  report?.(100)
  return answer
}

async function listsIn<Lists extends object>({ PostContent }: ResponseObject<Lists | null>): Promise<Partial<Lists>> {
  const lists: Record<string, unknown> = {}
  for (const [name, list] of Object.entries(PostContent ?? {}))
    lists[name] = list instanceof RowSlices ? await list.all(hasTime) : list
  return lists as Partial<Lists>
}

/** In ms; a good line has answered by then. */
const WEAK = 2000

/**
 * Asks at once for a record of long lists that is needed only later, and reads it piece by piece whenever the browser has
 * time: what the user waits for comes first. On a weak line the answer may take a minute: the next page that asks there
 * begins with it, and leaves its own to the one after.
 */
export async function askAhead<Lists extends object>(action: EndpointKey, PostContent: unknown) {
  const fields = getRequestObject({ PostContent })
  const name = [action, fields.Token, PostContent].join()
  let content: Blob
  const hear = (answer: Blob) => {
    content = answer
  }
  const coming = http
    .post<ResponseObject<Lists | null>>(REQUEST_URL.get(action)!, fields, sliced({ hear }))
    .then(({ data }) => {
      shell.keepAnswer(name, content)
      return data
    })
  const kept = shell.keptAnswer(name)
  if (!kept) return listsIn(await coming)
  const newest = await Promise.race([coming.catch(() => null), pause(WEAK)])
  return listsIn(newest ?? ((await sliceContent(kept)) as ResponseObject<Lists | null>))
}
