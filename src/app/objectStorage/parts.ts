import { type TransferProgressListener, type SendTask, shell } from '@shell'
import { pause } from '@/utils/pause'
import { createUploadFailure } from './failure'
import type { OssCredentials } from './grant'
import { signedStorageHeaders } from './signatures'

/** In bytes. Larger files are uploaded in parts of this size. */
export const UPLOAD_PART_SIZE = 2_097_152

/** In ms, before each repetition of a request that got no response. */
const PAUSES = [1000, 4000]

interface StorageCall extends Pick<SendTask, 'method' | 'body'> {
  query: string
  type?: string
}

function caller(credentials: OssCredentials, key: string) {
  const { OssUrl, Bucket } = credentials
  return async (
    { query, method = 'POST', type = 'application/xml', body }: StorageCall,
    listener?: TransferProgressListener,
  ) => {
    const request = { method, resource: `/${Bucket}/${key}?${query}`, headers: { 'Content-Type': type } }
    const headers = await signedStorageHeaders(credentials, request)
    return shell.transfers.send({ address: `${OssUrl}${key}?${query}`, method, headers, body }, listener)
  }
}

type Caller = ReturnType<typeof caller>

async function persist(call: Caller, ...request: Parameters<Caller>) {
  for (const time of PAUSES) {
    const answer = await call(...request)
    // Repeats the request only after status 0: no response came.
    if (answer.status !== 0) return answer
    await pause(time)
  }
  return call(...request)
}

/**
 * `refused`: the storage rejected the first part, hid its tag, or found the phone's clock wrong. `unclear`: the first
 * part got a server error or no response, as when the browser forbids the request.
 */
export type PartsUploadOutcome = 'stored' | 'refused' | 'unclear'

/** The lowest HTTP status that means a fault of the storage, not a refusal. */
const SERVER_FAULT = 500

/**
 * Uploads the parts and returns their tags. If the storage doesn't take the first part, returns the outcome instead.
 * Throws if a later part fails, or the connection breaks during the first.
 */
async function sendParts(
  call: Caller,
  upload: string,
  file: Blob,
  listener?: TransferProgressListener,
): Promise<string[] | Exclude<PartsUploadOutcome, 'stored'>> {
  const tags: string[] = []
  for (let start = 0; start < file.size; start += UPLOAD_PART_SIZE) {
    let hasSentBytes = start > 0
    const part = {
      query: `partNumber=${tags.length + 1}&${upload}`,
      method: 'PUT',
      type: 'application/octet-stream',
      body: file.slice(start, start + UPLOAD_PART_SIZE),
    } as const
    const { status, header } = await persist(call, part, (done) => {
      hasSentBytes ||= done > 0
      listener?.(start + done, file.size)
    })
    const tag = status === 200 ? header('ETag') : null
    if (tag) tags.push(tag)
    else if (start || (status === 0 && hasSentBytes)) throw createUploadFailure(status)
    else return status && status < SERVER_FAULT ? 'refused' : 'unclear'
  }
  return tags
}

const partElement = (tag: string, index: number) =>
  `<Part><PartNumber>${index + 1}</PartNumber><ETag>${tag}</ETag></Part>`

/** Uploads a large file in parts, so that a short break of the connection repeats one part, not the whole file. */
export async function uploadInParts(
  credentials: OssCredentials,
  key: string,
  file: Blob,
  listener?: TransferProgressListener,
): Promise<PartsUploadOutcome> {
  const call = caller(credentials, key)
  const begun = await persist(call, { query: 'uploads', type: file.type || 'application/octet-stream' })
  if (begun.text.includes('RequestTimeTooSkewed')) return 'refused'
  if (begun.status !== 200) throw createUploadFailure(begun.status)
  const upload = `uploadId=${/<UploadId>(.+?)<\/UploadId>/.exec(begun.text)?.[1]}`
  let isStored = false
  try {
    const tags = await sendParts(call, upload, file, listener)
    if (!Array.isArray(tags)) return tags
    const body = `<CompleteMultipartUpload>${tags.map(partElement).join('')}</CompleteMultipartUpload>`
    const { status } = await persist(call, { query: upload, body })
    if (status !== 200) throw createUploadFailure(status)
    isStored = true
    return 'stored'
  } finally {
    // Cancels the upload: the storage would keep its parts for ever.
    if (!isStored) void call({ query: upload, method: 'DELETE' })
  }
}
