import { shell } from '@shell'
import { nextTask } from '@shell/tasks'
import axios, { type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { http, type ResponseObject, sendPatiently, tidyAnswer } from '@/app/request'
import { inOneForm } from '@/utils/oneForm'

const CONTENT = 'PostContent'

/** A long list, of which the page holds some rows at a time. */
export class RowSlices<Row = unknown> {
  constructor(
    private readonly count: number,
    private readonly rows: (slice: number) => Promise<object[]>,
  ) {}

  /**
   * Hands the rows over in slices, four at a time: the database always has one to store while the page makes the next
   * ready. Answers what was made of them all.
   */
  async each<Result>(use: (rows: Row[]) => Promise<Result[]>): Promise<Result[]> {
    const uses: Promise<Result[]>[] = []
    for (let slice = 0; slice < this.count; slice++) {
      const rows = await this.read(slice)
      await nextTask()
      const latest = use(rows)
      // A failure is heard of below, when the turn of its slice has come.
      latest.catch(() => undefined)
      uses.push(latest)
      await uses.at(-4)
    }
    return (await Promise.all(uses)).flat()
  }

  /** All rows in one list; it waits for the pause before each slice. */
  async all(pause: () => Promise<void> = nextTask): Promise<Row[]> {
    const slices: Row[][] = []
    for (let slice = 0; slice < this.count; slice++) {
      await pause()
      slices.push(await this.read(slice))
    }
    return slices.flat()
  }

  private read = async (slice: number) => inOneForm((await this.rows(slice)) as Row[])
}

/** Several lists that come as one record; one without rows may be missing. */
export type SlicedLists<Lists> = {
  [Name in keyof Lists]?: RowSlices<Lists[Name] extends readonly (infer Row)[] ? Row : never> | null
}

/** The same record with its rows. */
export async function withRows(content: unknown): Promise<unknown> {
  if (typeof content !== 'object' || !content) return content
  const whole: Record<string, unknown> = { ...content }
  for (const [name, value] of Object.entries(whole)) if (value instanceof RowSlices) whole[name] = await value.all()
  return whole
}

/** The response object; lists in its content wait until their rows are asked for. */
export async function sliceContent(content: Blob, sortedBy?: string): Promise<ResponseObject> {
  const { answer, slices, rows } = await shell.readLong(content, { field: CONTENT, sortedBy })
  const whole = tidyAnswer(answer as ResponseObject)
  const holder = (CONTENT in slices ? whole : whole.PostContent) as Record<string, unknown>
  for (const [name, count] of Object.entries(slices)) holder[name] = new RowSlices(count, (slice) => rows(name, slice))
  return whole
}

/**
 * On a weak line a whole project may take longer than any other answer: the line is dead only when nothing has come for
 * as long as these may take in all.
 */
const receive = (config: InternalAxiosRequestConfig): Promise<AxiosResponse<Blob>> =>
  sendPatiently(axios.getAdapter(http.defaults.adapter), { ...config, responseType: 'blob' }, true)

interface Reading {
  /** The text column in whose order the rows come. */
  sortedBy?: string
  hear?: (content: Blob) => void
}

/** For requests whose answer may hold a whole project. Its rows are tidied when they are read. */
export const sliced = ({ sortedBy, hear }: Reading = {}) => ({
  async adapter(config: InternalAxiosRequestConfig): Promise<AxiosResponse> {
    const answer = await receive(config)
    hear?.(answer.data)
    // A Wi-Fi that wants a login of its own answers with a page; the request layer knows what that means.
    return { ...answer, config, data: await sliceContent(answer.data, sortedBy).catch(() => null) }
  },
  transformResponse: [],
})
