import { randomUUID } from 'node:crypto'
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { createSampleDocument } from '../drawings/documents'
import { createLessonFilm } from '../drawings/films'
import { drawPhoto } from '../drawings/photos'
import { drawPlan } from '../drawings/plans'
import { contentTypeOf } from '../http/site'

export interface StoredObject {
  content: Buffer
  type: string
}

/**
 * In bytes, for generated samples in memory. Without a limit, clients could fill the memory by requesting more and more
 * samples.
 */
const SAMPLES_KEPT = 200_000_000

/** Uploaded files and generated samples, by the address that records contain. A stored file never changes. */
export class FileStore {
  private readonly memory = new Map<string, Buffer>()
  private readonly samples = new Map<string, Buffer>()
  private sampleSize = 0

  /** Without a folder, uploads stay in memory. Servers with the same `shelf` share their generated samples. */
  constructor(
    private readonly folder?: string,
    private readonly shelf?: FileStore,
  ) {}

  async put(key: string, content: Buffer): Promise<void> {
    if (!isKey(key)) throw new Error(`${key} is no name for a file`)
    if (!this.folder) {
      this.memory.set(key, content)
      return
    }
    const path = join(this.folder, key)
    await mkdir(dirname(path), { recursive: true })
    // Writes to a temporary name first, since the same file may be uploaded twice at once.
    const written = `${path}.${randomUUID()}`
    await writeFile(written, content)
    await rename(written, path)
  }

  async get(key: string): Promise<StoredObject | null> {
    if (!isKey(key)) return null
    const content = (await this.stored(key)) ?? (await this.sample(key))
    return content ? { content, type: contentTypeOf(key) } : null
  }

  private stored(key: string): Promise<Buffer | null> {
    if (!this.folder) return Promise.resolve(this.memory.get(key) ?? null)
    return readFile(join(this.folder, key)).catch(() => null)
  }

  /** Returns a sample, which is generated when it is first requested. Null if the key names no sample. */
  private async sample(key: string): Promise<Buffer | null> {
    const known = this.samples.get(key)
    if (known) return known
    const shelved = await this.shelf?.stored(key)
    const made = shelved ?? (await makeSample(key))
    if (made) this.keepSample(key, made)
    if (made && !shelved) await this.shelf?.put(key, made)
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

const makeSample = async (key: string) =>
  (await drawPlan(key)) ?? (await drawPhoto(key)) ?? (await createSampleDocument(key)) ?? (await createLessonFilm(key))

/** Whether a key is a path like "UploadFiles/.jpg/20240105/….jpg" that can't lead out of the folder. */
const isKey = (key: string) =>
  !/[\\\0]/.test(key) && key.split('/').every((part) => part && part !== '.' && part !== '..')
