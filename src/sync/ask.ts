import { getRequestObject, http, type ResponseObject } from '@/app/request'
import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import type { Report } from './area'
import { RowSlices, slicedAdapter } from './slices'

/** What the server changed while it was answering, and clocks that disagree by seconds, fall into this span. */
const OVERLAP = 3 * 60_000

export interface ListAnswer<Row> {
  /** From which time the next download has to ask for changes, by the server's clock where it is known. */
  askedAt: number
  /** Hands the rows over in slices, each when the one before it is dealt with. */
  eachSlice(use: (rows: Row[]) => Promise<unknown>): Promise<void>
}

function changesSince(sentAt: number, date: unknown): number {
  const now = Date.now()
  const serverTime = typeof date === 'string' ? Date.parse(date) : NaN
  return (Number.isNaN(serverTime) ? sentAt : serverTime - (now - sentAt)) - OVERLAP
}

/** Asks for a list that may be long. Receiving it is the first half of the work, and storing it the second. */
export async function askForList<Row>(
  action: EndpointKey, PostContent: unknown, report: Report = () => undefined,
): Promise<ListAnswer<Row>> {
  const address = REQUEST_URL.get(action)
  if (!address) throw new Error(`[${action}]接口未定义`)
  const sentAt = Date.now()
  const { data, headers } = await http.post<ResponseObject>(address, getRequestObject({ PostContent }), {
    adapter: slicedAdapter,
    onDownloadProgress: ({ loaded, total }) => report(total ? Math.trunc((loaded / total) * 50) : 0),
  })
  const content = data.PostContent
  return {
    askedAt: changesSince(sentAt, headers.date),
    async eachSlice(use) {
      if (content instanceof RowSlices) {
        for (let index = 0; index < content.count; index++) {
          await use(content.rows<Row>(index))
          report(50 + Math.trunc(((index + 1) / content.count) * 50))
        }
      } else if (content && !Array.isArray(content)) {
        await use([content as Row])
      }
      report(100)
    },
  }
}
