import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { writeDocument } from '../drawings/documents'
import { makeLessonFilm } from '../drawings/films'
import { drawPhoto } from '../drawings/photos'
import { drawPlan } from '../drawings/plans'
import { contentTypeOf } from '../http/site'

export interface StoredObject {
  content: Buffer
  type: string
}

/** In bytes: their names hold any number. */
const SAMPLES_KEPT = 200_000_000

/** What people have uploaded, by the address that records hold. A stored file never changes. */
export class FileStore {
  private readonly memory = new Map<string, Buffer>()
  private readonly samples = new Map<string, Buffer>()
  private sampleSize = 0

  /** Without a folder everything stays in memory. */
  constructor(private readonly folder?: string) {}

  async put(key: string, content: Buffer): Promise<void> {
    if (!isKey(key)) throw new Error(`${key} is no name for a file`)
    if (!this.folder) {
      this.memory.set(key, content)
      return
    }
    const path = join(this.folder, key)
    await mkdir(dirname(path), { recursive: true })
    await writeFile(`${path}.new`, content)
    await rename(`${path}.new`, path)
  }

  async get(key: string): Promise<StoredObject | null> {
    if (!isKey(key)) return null
    const stored = this.folder ? await readFile(join(this.folder, key)).catch(() => null) : this.memory.get(key)
    const content = stored ?? (await this.sample(key))
    return content ? { content, type: contentTypeOf(key) } : null
  }

  /** Each is made when somebody first asks for it. */
  private async sample(key: string): Promise<Buffer | null> {
    const known = this.samples.get(key)
    if (known) return known
    const made =
      (await drawPlan(key)) ?? (await drawPhoto(key)) ?? (await writeDocument(key)) ?? (await makeLessonFilm(key))
    if (made) this.keepSample(key, made)
    return made
  }

  private keepSample(key: string, content: Buffer): void {
    this.sampleSize += content.length
    if (this.sampleSize > SAMPLES_KEPT) {
      this.samples.clear()
      this.sampleSize = content.length
    }
    this.samples.set(key, content)
  }
}

/** "UploadFiles/.jpg/20240105/….jpg", and no way out of the folder. */
const isKey = (key: string) =>
  !/[\\\0]/.test(key) && key.split('/').every((part) => part && part !== '.' && part !== '..')
