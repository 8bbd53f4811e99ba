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
 * Answers the tags of the parts; null when the storage takes none from a page: its rules forbid the method, so that not
 * even the first one gets on its way, or hide the tag.
 */
async function sendParts(call: Caller, upload: string, file: Blob, listener?: AmountListener): Promise<string[] | null> {
  const tags: string[] = []
  for (let start = 0; start < file.size; start += PART_SIZE) {
    let hasLeft = start > 0
    const part = {
      query: `partNumber=${tags.length + 1}&${upload}`, method: 'PUT', type: 'application/octet-stream',
      body: file.slice(start, start + PART_SIZE),
    } as const
    const { status, header } = await persist(call, part, (done) => {
      hasLeft ||= done > 0
      listener?.(start + done, file.size)
    })
    const tag = status === 200 ? header('ETag') : null
    if (tag) tags.push(tag)
    else if (start || (status === 0 && hasLeft)) throw transferFailure(status)
    else return null
  }
  return tags
}

const partElement = (tag: string, index: number) =>
  `<Part><PartNumber>${index + 1}</PartNumber><ETag>${tag}</ETag></Part>`

/**
 * Stores a large file piece by piece, so that a broken connection costs one piece. False when the storage takes no pieces
 * of this phone: it lets no page send them, or they are signed with the phone's time, which is wrong.
 */
export async function storeInParts(
  credentials: OssCredentials, key: string, file: Blob, listener?: AmountListener,
): Promise<boolean> {
  const call = caller(credentials, key)
  const begun = await persist(call, { query: 'uploads', type: file.type || 'application/octet-stream' })
  if (begun.text.includes('RequestTimeTooSkewed')) return false
  if (begun.status !== 200) throw transferFailure(begun.status)
  const upload = `uploadId=${/<UploadId>(.+?)<\/UploadId>/.exec(begun.text)?.[1]}`
  let isStored = false
  try {
    const tags = await sendParts(call, upload, file, listener)
    if (!tags) return false
    const body = `<CompleteMultipartUpload>${tags.map(partElement).join('')}</CompleteMultipartUpload>`
    const { status } = await persist(call, { query: upload, body })
    if (status !== 200) throw transferFailure(status)
    return isStored = true
  } finally {
    // The parts would take up room for ever.
    if (!isStored) void call({ query: upload, method: 'DELETE' })
  }
}
