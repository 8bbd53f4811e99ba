import { type AmountListener, type SendTask, shell } from '@shell'
import { pause } from '@/utils/pause'
import { transferFailure } from './failure'
import type { OssCredentials } from './grant'
import { signedHeaders } from './signatures'

/** Small enough to be sent again without much ado when the connection breaks. */
export const PART_SIZE = 2_097_152

/** ms to wait before a part is sent once more. */
const PAUSES = [1000, 4000]

interface StorageCall extends Pick<SendTask, 'method' | 'body'> {
  query: string
  type?: string
}

function caller(credentials: OssCredentials, key: string) {
  const { OssUrl, Bucket } = credentials
  return async ({ query, method = 'POST', type = 'application/xml', body }: StorageCall, listener?: AmountListener) => {
    const request = { method, resource: `/${Bucket}/${key}?${query}`, headers: { 'Content-Type': type } }
    const headers = await signedHeaders(credentials, request)
    return shell.transfers.send({ address: `${OssUrl}${key}?${query}`, method, headers, body }, listener)
  }
}

type Caller = ReturnType<typeof caller>

async function persist(call: Caller, ...request: Parameters<Caller>) {
  for (const time of PAUSES) {
    const answer = await call(...request)
    // A refusal would only be repeated.
    if (answer.status !== 0) return answer
    await pause(time)
  }
  return call(...request)
}

/**
 * `refused`: the storage takes no parts of this phone. It lets no page send them, hides their tags, or finds them signed
 * with a wrong time. `unclear`: not even the first one arrived, as where the storage's rules forbid the method, but also
 * on a line that just broke.
 */
export type PartsOutcome = 'stored' | 'refused' | 'unclear'

/** From here on it is the storage's own trouble. */
const TROUBLE = 500

/** The tags of the parts, or why there are none. */
async function sendParts(
  call: Caller,
  upload: string,
  file: Blob,
  listener?: AmountListener,
): Promise<string[] | Exclude<PartsOutcome, 'stored'>> {
  const tags: string[] = []
  for (let start = 0; start < file.size; start += PART_SIZE) {
    let hasLeft = start > 0
    const part = {
      query: `partNumber=${tags.length + 1}&${upload}`,
      method: 'PUT',
      type: 'application/octet-stream',
      body: file.slice(start, start + PART_SIZE),
    } as const
    const { status, header } = await persist(call, part, (done) => {
      hasLeft ||= done > 0
      listener?.(start + done, file.size)
    })
    const tag = status === 200 ? header('ETag') : null
    if (tag) tags.push(tag)
    else if (start || (status === 0 && hasLeft)) throw transferFailure(status)
    else return status && status < TROUBLE ? 'refused' : 'unclear'
  }
  return tags
}

const partElement = (tag: string, index: number) =>
  `<Part><PartNumber>${index + 1}</PartNumber><ETag>${tag}</ETag></Part>`

/** Stores a large file piece by piece, so that a broken connection costs one piece. */
export async function storeInParts(
  credentials: OssCredentials,
  key: string,
  file: Blob,
  listener?: AmountListener,
): Promise<PartsOutcome> {
  const call = caller(credentials, key)
  const begun = await persist(call, { query: 'uploads', type: file.type || 'application/octet-stream' })
  if (begun.text.includes('RequestTimeTooSkewed')) return 'refused'
  if (begun.status !== 200) throw transferFailure(begun.status)
  const upload = `uploadId=${/<UploadId>(.+?)<\/UploadId>/.exec(begun.text)?.[1]}`
  let isStored = false
  try {
    const tags = await sendParts(call, upload, file, listener)
    if (!Array.isArray(tags)) return tags
    const body = `<CompleteMultipartUpload>${tags.map(partElement).join('')}</CompleteMultipartUpload>`
    const { status } = await persist(call, { query: upload, body })
    if (status !== 200) throw transferFailure(status)
    isStored = true
    return 'stored'
  } finally {
    // The parts would take up room for ever.
    if (!isStored) void call({ query: upload, method: 'DELETE' })
  }
}
