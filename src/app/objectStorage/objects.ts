import { type TransferProgressListener, shell } from '@shell'
import { createUploadFailure } from './failure'
import type { OssCredentials } from './grant'
import { UPLOAD_PART_SIZE, uploadInParts } from './parts'
import { signedUploadPolicy } from './signatures'

export interface FileToUpload {
  /** With its extension. */
  name: string
  content: Blob
}

async function storeByForm(
  credentials: OssCredentials,
  key: string,
  file: FileToUpload,
  listener?: TransferProgressListener,
) {
  const { policy, signature } = await signedUploadPolicy(credentials)
  const fields = {
    key,
    policy,
    signature,
    success_action_status: '200',
    OSSAccessKeyId: credentials.AccessKeyId,
    'x-oss-security-token': credentials.SecurityToken,
  }
  const { status } = await shell.transfers.send(
    {
      address: credentials.OssUrl,
      // The file comes last: the storage ignores all fields after it.
      body: [
        ...Object.entries(fields).map(([name, value]) => ({ name, value })),
        { name: 'file', value: file.content, fileName: file.name },
      ],
    },
    listener,
  )
  if (status !== 200) throw createUploadFailure(status)
}

/** The access key with which the storage refuses uploads in parts: further files are sent whole. */
let withoutParts = ''
/**
 * The access key with which an upload in parts has failed for an unclear reason. A second such failure counts as a
 * refusal.
 */
let doubted = ''

/** Uploads a file to the object storage: a large one in parts, if the storage accepts them. */
export async function uploadToObjectStorage(
  credentials: OssCredentials,
  key: string,
  file: FileToUpload,
  listener?: TransferProgressListener,
) {
  const { AccessKeyId } = credentials
  const triesParts = file.content.size > UPLOAD_PART_SIZE && withoutParts !== AccessKeyId
  const outcome = triesParts && (await uploadInParts(credentials, key, file.content, listener))
  if (outcome === 'stored') doubted = ''
  else await storeByForm(credentials, key, file, listener)
  if (outcome === 'refused' || (outcome === 'unclear' && doubted === AccessKeyId)) withoutParts = AccessKeyId
  if (outcome === 'unclear') doubted = AccessKeyId
}
