import { shell } from '@shell'
import { waitForNextTask } from '@shell/tasks'
import axios, { type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { http, type ResponseObject, sendWithTimeout, normalizeResponse } from '@/app/request'
import { normalizeServerValues } from '@/utils/oneForm'

const CONTENT = 'PostContent'

/** A long list that is read in slices, so that its rows don't hold up the page. */
export class RowSlices<Row = unknown> {
  constructor(
    private readonly count: number,
    private readonly rows: (slice: number) => Promise<object[]>,
  ) {}

  /**
   * Passes the rows to `use` in slices, and returns all its results. Up to four slices are in work: the database stores
   * one while the page prepares the next.
   */
  async each<Result>(use: (rows: Row[]) => Promise<Result[]>): Promise<Result[]> {
    const uses: Promise<Result[]>[] = []
    for (let slice = 0; slice < this.count; slice++) {
      const rows = await this.read(slice)
      await waitForNextTask()
      const latest = use(rows)
      // Prevents the error "unhandled rejection": the failure is thrown below, when the slice is awaited.
      latest.catch(() => undefined)
      uses.push(latest)
      await uses.at(-4)
    }
    return (await Promise.all(uses)).flat()
  }

  /** Returns all rows in one list. Waits for `pause` before each slice, to leave time for the page. */
  async all(pause: () => Promise<void> = waitForNextTask): Promise<Row[]> {
    const slices: Row[][] = []
    for (let slice = 0; slice < this.count; slice++) {
      await pause()
      slices.push(await this.read(slice))
    }
    return slices.flat()
  }

  private read = async (slice: number) => normalizeServerValues((await this.rows(slice)) as Row[])
}

/** An object of long lists, each of which is read in slices. A list without rows may be missing. */
export type SlicedLists<Lists> = {
  [Name in keyof Lists]?: RowSlices<Lists[Name] extends readonly (infer Row)[] ? Row : never> | null
}

/** Reads all rows of an object's long lists, and returns the object with them. */
export async function readAllRowsOfSlicedLists(content: unknown): Promise<unknown> {
  if (typeof content !== 'object' || !content) return content
  const whole: Record<string, unknown> = { ...content }
  for (const [name, value] of Object.entries(whole)) if (value instanceof RowSlices) whole[name] = await value.all()
  return whole
}

/** Parses a response. Long lists in its `PostContent` become `RowSlices`, whose rows are read later. */
export async function parseResponseInSlices(content: Blob, sortColumn?: string): Promise<ResponseObject> {
  const { responseWithoutRows, sliceCounts, readSlice } = await shell.parseLargeResponse(content, {
    listField: CONTENT,
    sortColumn,
  })
  const whole = normalizeResponse(responseWithoutRows as ResponseObject)
  const holder = (CONTENT in sliceCounts ? whole : whole.PostContent) as Record<string, unknown>
  for (const [name, count] of Object.entries(sliceCounts))
    holder[name] = new RowSlices(count, (slice) => readSlice(name, slice))
  return whole
}

/**
 * Receives a response that may take very long on a weak network. The time limit begins again with each piece that
 * arrives.
 */
const receive = (config: InternalAxiosRequestConfig): Promise<AxiosResponse<Blob>> =>
  sendWithTimeout(axios.getAdapter(http.defaults.adapter), { ...config, responseType: 'blob' }, true)

interface Reading {
  /** The text column by which the rows are sorted. */
  sortedBy?: string
  hear?: (content: Blob) => void
}

/** Request settings for a response that may hold a whole project: its lists are read in slices. */
export const slicedRequestConfig = ({ sortedBy, hear }: Reading = {}) => ({
  async adapter(config: InternalAxiosRequestConfig): Promise<AxiosResponse> {
    const answer = await receive(config)
    hear?.(answer.data)
    // The login page of a Wi-Fi can't be parsed. It becomes null, which the request layer treats as a failure.
    return { ...answer, config, data: await parseResponseInSlices(answer.data, sortedBy).catch(() => null) }
  },
  transformResponse: [],
})
