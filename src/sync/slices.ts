import { shell } from '@shell'
import { nextTask } from '@shell/tasks'
import axios, { type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { http, type ResponseObject, sendPatiently, tidyAnswer } from '@/app/request'
import { inOneForm } from '@/utils/oneForm'

/**
 * Parsing and storing one slice takes a few milliseconds, so that pages stay usable in between. It holds as many rows as
 * the database takes in one transaction: each one more costs more than its rows.
 */
const SLICE_ROWS = 999
const SLICE_BYTES = 1 << 19
/** Rows that are parsed together: in longer texts, each takes a browser four times as long. */
const TEXT_BYTES = 1 << 16
const SCAN_BYTES = 1 << 20
/** Enough to tell apart some ten thousand places in the order of ids. */
const LETTERS = 4

const [QUOTE, BACKSLASH, COMMA, LIST, LIST_END, RECORD, RECORD_END] = Array.from('"\\,[]{}', (sign) =>
  sign.charCodeAt(0),
)

const decoder = new TextDecoder()

/** Between two pieces of the work others get their turn. */
type Pause = () => Promise<void>

/** The rows of a long list, still as text. */
export class RowSlices<Row = unknown> {
  /** How many rows lie before each slice, and in all. */
  private readonly ends = [0]

  /** Each row ends where the next one starts, with the sign that separates them. */
  constructor(
    private readonly bytes: Uint8Array,
    private readonly starts: readonly number[],
    private readonly order: ArrayLike<number> = starts.slice(1).map((_, row) => row),
  ) {
    if (starts[1]! - starts[0]! < 2) return
    let size = 0
    for (let count = 1; count < order.length; count++) {
      size += this.sizeOf(count - 1)
      if (count - this.ends.at(-1)! < SLICE_ROWS && size <= SLICE_BYTES) continue
      this.ends.push(count)
      size = 0
    }
    this.ends.push(order.length)
  }

  get count() {
    return this.ends.length - 1
  }

  async rows(index: number): Promise<Row[]> {
    const pieces: Promise<Row[]>[] = []
    const end = this.ends[index + 1]!
    for (let place = this.ends[index]!; place < end;) {
      const first = place
      let size = 0
      do size += this.sizeOf(place++)
      while (place < end && size + this.sizeOf(place) <= TEXT_BYTES)
      pieces.push(this.parse(first, place, size))
    }
    return (await Promise.all(pieces)).flat()
  }

  /**
   * Hands the rows over in slices, four at a time: the database always has one to store while the page makes the next
   * ready. Answers what was made of them all.
   */
  async each<Result>(use: (rows: Row[]) => Promise<Result[]>): Promise<Result[]> {
    const uses: Promise<Result[]>[] = []
    let coming = this.rows(0)
    for (let index = 0; index < this.count; index++) {
      const rows = await coming
      if (index + 1 < this.count) {
        coming = this.rows(index + 1)
        // Where another slice fails first, nobody waits for this one any more.
        coming.catch(() => undefined)
      }
      await nextTask()
      const latest = use(rows)
      // A failure is heard of below, when the turn of its slice has come.
      latest.catch(() => undefined)
      uses.push(latest)
      await uses.at(-4)
    }
    return (await Promise.all(uses)).flat()
  }

  /** All rows in one list; it waits for the pause before each slice, and before they are handed over. */
  async all(pause: Pause = nextTask): Promise<Row[]> {
    const slices: Row[][] = []
    for (let index = 0; index < this.count; index++) {
      await pause()
      slices.push(await this.rows(index))
    }
    await pause()
    return slices.flat()
  }

  /** The rows by the first letters of a text column. */
  async sortedBy(column: string): Promise<RowSlices<Row>> {
    if (this.count < 2) return this
    const name = new TextEncoder().encode(`"${column}":"`)
    const rows = this.order.length
    // One number for the letters and the row: sorting these takes a fraction of the time of comparing texts.
    const marks = new Float64Array(rows)
    let pause = 0
    for (let row = 0; row < rows; row++) {
      const [start, end] = [this.starts[row]!, this.starts[row + 1]!]
      if (start > pause) {
        pause = start + SCAN_BYTES
        await nextTask()
      }
      const place = placeOf(name, this.bytes, start, end) + name.length
      let letters = 0
      for (let index = 0; index < LETTERS; index++) letters = letters * 256 + (this.bytes[place + index] ?? 0)
      marks[row] = letters * rows + row
    }
    return new RowSlices(
      this.bytes,
      this.starts,
      marks.sort().map((mark) => mark % rows),
    )
  }

  private async parse(first: number, end: number, size: number): Promise<Row[]> {
    const json = new Uint8Array(size + 1)
    json[0] = LIST!
    let filled = 1
    for (let place = first; place < end; place++) {
      const row = this.order[place]!
      json.set(this.bytes.subarray(this.starts[row], this.starts[row + 1]), filled)
      filled += this.sizeOf(place)
      json[filled - 1] = COMMA!
    }
    json[size] = LIST_END!
    return inOneForm((await shell.parse(json)) as Row[])
  }

  private sizeOf(place: number): number {
    const row = this.order[place]!
    return this.starts[row + 1]! - this.starts[row]!
  }
}

/** Where the text begins, or the end. */
function placeOf(text: Uint8Array, bytes: Uint8Array, start: number, end: number): number {
  for (let place = start; place < end; place++) {
    let length = 0
    while (length < text.length && bytes[place + length] === text[length]) length++
    if (length === text.length) return place
  }
  return end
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

/** Finds the lists of the answer's content, which is one itself or names some. */
class Scan {
  /** Of each list where its rows start, and where it ends. */
  readonly lists: number[][] = []
  private depth = 0
  /** How deep the lists lie; 0 before the content and behind it. */
  private level = 0
  private open: number[] | null = null

  constructor(private readonly bytes: Uint8Array) {}

  enter(index: number, sign: number) {
    if (++this.depth === 2 && isContent(this.bytes, index)) this.level = sign === LIST ? 2 : 3
    if (sign === LIST && this.depth === this.level) this.lists.push((this.open = [index + 1]))
  }

  /** Answers whether the content has ended. */
  leave(index: number): boolean {
    this.depth--
    if (this.open && this.depth === this.level - 1) {
      this.open.push(index + 1)
      this.open = null
    }
    return this.level > 0 && this.depth === 1
  }

  separate(index: number) {
    if (this.depth === this.level) this.open?.push(index + 1)
  }
}

async function findLists(bytes: Uint8Array, pause: Pause): Promise<number[][]> {
  const scan = new Scan(bytes)
  let end = SCAN_BYTES
  for (let index = 0; index < bytes.length; index++) {
    const sign = bytes[index]!
    if (sign === QUOTE) {
      while (++index < bytes.length && bytes[index] !== QUOTE) if (bytes[index] === BACKSLASH) index++
    } else if (sign === LIST || sign === RECORD) scan.enter(index, sign)
    else if (sign === COMMA) scan.separate(index)
    else if ((sign === LIST_END || sign === RECORD_END) && scan.leave(index)) return scan.lists
    if (index > end) {
      end = index + SCAN_BYTES
      await pause()
    }
  }
  return []
}

const isContent = (bytes: Uint8Array, index: number) =>
  /"PostContent"\s*:\s*$/.test(decoder.decode(bytes.subarray(Math.max(0, index - 32), index)))

/** The response object; lists in its content stay text until their rows are asked for. */
export async function sliceAnswer(bytes: Uint8Array, pause: Pause = nextTask): Promise<ResponseObject> {
  const lists = await findLists(bytes, pause)
  // In the place of its rows, each list says which one it is.
  let rest = ''
  let end = 0
  lists.forEach((starts, number) => {
    rest += decoder.decode(bytes.subarray(end, starts[0])) + String(number)
    end = starts.at(-1)! - 1
  })
  const answer = tidyAnswer(JSON.parse(rest + decoder.decode(bytes.subarray(end))) as ResponseObject)
  const { PostContent: content } = answer
  const sliced = (value: unknown) => (Array.isArray(value) ? new RowSlices(bytes, lists[value[0] as number]!) : value)
  if (!lists.length) return answer
  return {
    ...answer,
    PostContent: Array.isArray(content)
      ? sliced(content)
      : Object.fromEntries(Object.entries(content as object).map(([name, value]) => [name, sliced(value)])),
  }
}

/**
 * On a weak line a whole project may take longer than any other answer: the line is dead only when nothing has come for
 * as long as these may take in all.
 */
const receive = (config: InternalAxiosRequestConfig): Promise<AxiosResponse<Blob>> =>
  sendPatiently(axios.getAdapter(http.defaults.adapter), { ...config, responseType: 'blob' }, true)

export const sliceContent = async (content: Blob, pause?: Pause) => sliceAnswer(await shell.bytesOf(content), pause)

const slicedAdapter =
  (pause: Pause = nextTask, hear: (content: Blob) => void = () => {}) =>
  async (config: InternalAxiosRequestConfig): Promise<AxiosResponse> => {
    const answer = await receive(config)
    hear(answer.data)
    await pause()
    // A Wi-Fi that wants a login of its own answers with a page; the request layer knows what that means.
    return { ...answer, config, data: await sliceContent(answer.data, pause).catch(() => null) }
  }

/** For requests whose answer may hold a whole project. Its rows are tidied when they are read. */
export const sliced = (...how: Parameters<typeof slicedAdapter>) => ({
  adapter: slicedAdapter(...how),
  transformResponse: [],
})
