import type { TransferProgressListener } from '@shell'
import { http, post, type ResponseObject } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'
import {
  fileExtension,
  type LocalFile,
  localFilePath,
  readLocalFile,
  type UploadedFile,
} from '@/native/transfers/files'
import type { UploadProgress } from '@/native/transfers/progress'
import { formatDate, Utils } from '@/utils'
import { discardOssCredentials, getAliOSSAuthorization } from './authorization'
import { STORAGE_FAILURE_MESSAGE, UploadFailure, toUploadFailure } from './failure'
import type { OssCredentials } from './grant'
import { uploadToObjectStorage } from './objects'
import { textToBase64 } from './signatures'

interface Source {
  /** With its extension. */
  name: string
  extension: string
  /** Called just before the file's upload, so that only one large file is in memory. */
  read(): Promise<Blob>
}

/** The fields with which an uploaded file is registered with the server. */
interface OssUploadRecord {
  FileID: string
  FileName: string
  FileType: string
  FileActAdd: string
}

async function newIds(count: number): Promise<string[]> {
  const { data } = await http.get<ResponseObject<string[]>>(REQUEST_URL.getGUID, { params: { count } })
  if (data.PostContent?.length !== count) throw new UploadFailure(STORAGE_FAILURE_MESSAGE)
  return data.PostContent
}

async function store(
  credentials: OssCredentials,
  FileID: string,
  { name, extension, read }: Source,
  listener: TransferProgressListener,
): Promise<OssUploadRecord> {
  const day = formatDate(new Date(), 'yyyyMMdd')
  const FileActAdd = `UploadFiles/.${extension}/${day}/${FileID}.${extension}`
  await uploadToObjectStorage(credentials, FileActAdd, { name, content: await read() }, listener)
  return { FileID, FileName: name, FileType: `.${extension}`, FileActAdd }
}

/** Uploads the files one after another and registers them with the server. After a failure it tries once more. */
async function storeAll(
  sources: Source[],
  report: (index: number, done: number, total: number) => void,
): Promise<UploadedFile[]> {
  const records: OssUploadRecord[] = []

  async function attempt() {
    const credentials = await getAliOSSAuthorization()
    for (const id of await newIds(sources.length - records.length)) {
      const index = records.length
      records.push(await store(credentials, id, sources[index]!, (done, total) => report(index, done, total)))
    }
    await post('setOSSToLogicServer', { PostContent: records })
  }

  await attempt().catch(async () => {
    discardOssCredentials()
    // The registration failed, maybe after the server had stored a part of it: uploads all files again, under new ids.
    if (records.length === sources.length) records.length = 0
    await attempt()
  })
  return records.map(({ FileType, FileName, FileActAdd }) => ({ FileType, FileName, Address: FileActAdd }))
}

/** Uploads files of the phone. The return value has the form of the file server's response to an upload. */
export async function OSSUpload(
  files: LocalFile[],
  progress?: (progress: UploadProgress) => void,
): Promise<ResponseObject<UploadedFile[]>> {
  const sources = files.map((file) => ({
    name: Utils.decodePathFileInfo(localFilePath(file)).fullName,
    extension: fileExtension(localFilePath(file)),
    read: () => readLocalFile(file),
  }))
  const PostContent = await storeAll(sources, (now, uploaded, total) =>
    progress?.({ now, count: files.length, uploaded, total }),
  ).catch((error: unknown) => {
    throw toUploadFailure(error)
  })
  return { PostContent, Msg: '成功', State: 1 }
}

/**
 * Uploads files that the user picked in a page. `extension` replaces the extension in the address and type of each
 * file, but not in its name.
 */
export async function OSSUploadFile(
  files: File[],
  extension?: string | null,
  progress?: (progress: UploadProgress) => void,
): Promise<{ PostContent: UploadedFile[] }> {
  const sources = files.map((file) => ({
    name: file.name,
    // `fileExtension` would take a question mark in the name for the start of a query.
    extension: fileExtension(extension ? `.${extension}` : file.name.replaceAll('?', '')),
    read: () => Promise.resolve(file),
  }))
  return {
    PostContent: await storeAll(sources, (index, done, total) =>
      progress?.({ now: 0, count: 1, uploaded: index + (total && done / total), total: files.length }),
    ),
  }
}

/** Uploads a picture and its overlay. At the address `mergePath` the storage returns both as one picture. */
export async function OSSMergePictures(
  [picture, overlay]: [LocalFile, LocalFile],
  progress?: (progress: UploadProgress) => void,
): Promise<ResponseObject<UploadedFile[]> & { mergePath: string }> {
  const answer = await OSSUpload([picture, overlay], progress)
  const [below, above] = answer.PostContent.map(({ Address }) => Address) as [string, string]
  return {
    ...answer,
    mergePath: `${below}?x-oss-process=image/watermark,image_${textToBase64(above)},t_100,g_nw,x_0,y_0`,
  }
}
