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

async function insist(call: Caller, ...request: Parameters<Caller>) {
  const answer = await persist(call, ...request)
  if (answer.status !== 200) throw transferFailure(answer.status)
  return answer
}

const partElement = (tag: string | null, index: number) =>
  `<Part><PartNumber>${index + 1}</PartNumber><ETag>${tag}</ETag></Part>`

/**
 * Stores a large file piece by piece, so that a broken connection costs one piece. False when the storage takes no pieces
 * of this phone: they are signed with its time, which is wrong.
 */
export async function storeInParts(
  credentials: OssCredentials, key: string, file: Blob, listener?: AmountListener,
): Promise<boolean> {
  const call = caller(credentials, key)
  const begun = await persist(call, { query: 'uploads', type: file.type || 'application/octet-stream' })
  if (begun.text.includes('RequestTimeTooSkewed')) return false
  if (begun.status !== 200) throw transferFailure(begun.status)
  const upload = `uploadId=${/<UploadId>(.+?)<\/UploadId>/.exec(begun.text)?.[1]}`
  try {
    const tags: (string | null)[] = []
    for (let start = 0; start < file.size; start += PART_SIZE) {
      const part = {
        query: `partNumber=${tags.length + 1}&${upload}`, method: 'PUT', type: 'application/octet-stream',
        body: file.slice(start, start + PART_SIZE),
      } as const
      const { header } = await insist(call, part, (done) => listener?.(start + done, file.size))
      tags.push(header('ETag'))
    }
    const body = `<CompleteMultipartUpload>${tags.map(partElement).join('')}</CompleteMultipartUpload>`
    await insist(call, { query: upload, body })
    return true
  } catch (error) {
    // The parts would take up room for ever.
    void call({ query: upload, method: 'DELETE' })
    throw error
  }
}
