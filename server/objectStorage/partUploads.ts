import { createHash, randomUUID } from 'node:crypto'
import { MAX_FILE_BYTES } from '../http/body'
import { StorageRejection } from './rejection'

/** In ms. An upload that gets no part for so long is deleted. */
const GIVEN_UP_AFTER = 15 * 60 * 1000
/** For all unfinished uploads together. A phone that finds no room sends its file in one piece. */
const MAX_UNFINISHED_BYTES = 2 * MAX_FILE_BYTES
/** In bytes. Added to the size of each upload and of each part, since even empty ones take memory. */
const ENTRY = 1000

interface Upload {
  key: string
  parts: Map<number, { content: Buffer; tag: string }>
  /** When the upload was begun or got its last part, in ms. */
  movedAt: number
}

const sizeOf = ({ parts }: Upload) =>
  [...parts.values()].reduce((sum, { content }) => sum + content.length + ENTRY, ENTRY)

/** Collects files that phones upload in parts. */
export class PartUploads {
  private readonly uploads = new Map<string, Upload>()

  begin(key: string): string {
    this.requireRoom(ENTRY)
    const id = randomUUID().replaceAll('-', '')
    this.uploads.set(id, { key, parts: new Map(), movedAt: Date.now() })
    return id
  }

  /** Stores a part and returns its tag. A part that is sent again replaces the earlier one. */
  add(id: string, key: string, number: number, content: Buffer): string {
    const upload = this.find(id, key)
    upload.parts.delete(number)
    if (sizeOf(upload) + content.length > MAX_FILE_BYTES) throw new StorageRejection(400, 'EntityTooLarge')
    this.requireRoom(content.length + ENTRY)
    const tag = `"${createHash('md5').update(content).digest('hex').toUpperCase()}"`
    upload.parts.set(number, { content, tag })
    upload.movedAt = Date.now()
    return tag
  }

  /** Joins the parts that the client's XML `list` names. Throws if one is missing. */
  join(id: string, key: string, list: string): Buffer {
    const { parts } = this.find(id, key)
    let last = 0
    return Buffer.concat(
      [...list.matchAll(/<PartNumber>(\d+)<\/PartNumber><ETag>(.*?)<\/ETag>/g)].map(([, number, tag]) => {
        const part = parts.get(Number(number))
        // Part numbers must rise: a small part that is named a thousand times would fill the memory.
        if (!part || part.tag !== tag || Number(number) <= last) throw new StorageRejection(400, 'InvalidPart')
        last = Number(number)
        return part.content
      }),
    )
  }

  end(id: string, key: string) {
    this.find(id, key)
    this.uploads.delete(id)
  }

  private find(id: string, key: string): Upload {
    this.forgetAbandoned()
    const upload = this.uploads.get(id)
    if (upload?.key !== key) throw new StorageRejection(404, 'NoSuchUpload')
    return upload
  }

  private requireRoom(size: number) {
    this.forgetAbandoned()
    const taken = [...this.uploads.values()].reduce((sum, upload) => sum + sizeOf(upload), 0)
    if (taken + size > MAX_UNFINISHED_BYTES) throw new StorageRejection(503, 'SlowDown')
  }

  private forgetAbandoned() {
    for (const [id, { movedAt }] of this.uploads) if (Date.now() - movedAt > GIVEN_UP_AFTER) this.uploads.delete(id)
  }
}
