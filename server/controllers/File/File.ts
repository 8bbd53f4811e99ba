/*
 * Receives files as multipart forms and puts them into the object storage. Both actions read the
 * form with sentFiles and store through keep, which checks the content against the extension and
 * returns the address under which the file can be found.
 */
import { randomUUID } from 'node:crypto'
import { extname } from 'node:path'
import { action, throwRefusal, type SignedCall } from '../../action'
import { hasClaimedType } from '../../objectStorage/contents'
import { parseMultipartForm } from '../../objectStorage/forms'
import { mergePictures } from '../../objectStorage/pictures'
import { timeWithSlashes } from '../../times'

async function sentFiles({ headers, body }: SignedCall): Promise<File[]> {
  const form = await parseMultipartForm(headers, body).catch(() => throwRefusal('上传的内容不完整'))
  // Plain text fields of the form are dropped here, so a form with text alone counts as having no
  // files.
  const files = Array.from(form.values()).filter((value) => value instanceof File)
  return files.length ? files : throwRefusal('缺少文件')
}

async function keep({ files }: SignedCall, name: string, content: Buffer) {
  // Only dots, ASCII letters and digits survive, because the extension becomes part of the storage
  // path. A name without an extension gets ".bin"; "plan.PDF" keeps ".PDF" in capitals.
  const FileType = extname(name).replace(/[^.a-z0-9]/gi, '') || '.bin'
  if (!(await hasClaimedType(`file${FileType}`, content))) throwRefusal('文件内容与类型不符')
  // The random UUID keeps two uploads with the same name apart; the sender's name is only
  // returned, not used in the path.
  const Address = `UploadFiles/${FileType}/${timeWithSlashes().slice(0, 10).replaceAll('/', '')}/${randomUUID()}${FileType}`
  await files.put(Address, content)
  return { FileType, FileName: name, Address }
}

const contentOf = async (file: File) => Buffer.from(await file.arrayBuffer())

export const Upload = action(async (call) => {
  const files = await sentFiles(call)
  return Promise.all(files.map(async (file) => keep(call, file.name, await contentOf(file))))
})

/** Lays the second picture, a watermark, over the first one, and stores the result. */
export const UploadAndMergeImg = action(async (call) => {
  const [picture, copy] = await sentFiles(call)
  if (!picture || !copy) throwRefusal('缺少水印图片')
  const merged = await mergePictures(await contentOf(picture), await contentOf(copy)).catch(() =>
    throwRefusal('图片无法识别'),
  )
  // The extension must match the merged content, or keep would refuse it: "site.png" becomes
  // "site.jpg".
  return [await keep(call, picture.name.replace(/\.\w+$/, '.jpg'), merged)]
})
