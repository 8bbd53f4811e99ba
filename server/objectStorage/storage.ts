import type { IncomingMessage } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { TestFaults } from '../http/faults'
import { readBody } from '../http/body'
import type { HttpExchange } from '../http/handler'
import type { Store } from '../store/store'
import { MINUTE } from '../times'
import { storageBucket, hasKnownUploadToken, findSigningCredentials, storagePath } from './credentials'
import { hasClaimedType } from './contents'
import type { FileStore } from './files'
import { parseMultipartForm } from './forms'
import { PartUploads } from './partUploads'
import { StorageRejection } from './rejection'
import { serveStoredFile } from './serving'

/** Further addresses of stored files: those of the file controllers and those of the school's films. */
const fileBases = ['/MORV.Api.File/UploadFiles/', '/MORV.Api.Admin.Course/UploadFiles/']

export const isStoragePath = (path: string) => [storagePath, ...fileBases].some((base) => path.startsWith(base))

/**
 * The keys of uploaded files, e.g. "UploadFiles/.jpg/20240105/….jpg". The server invents the id, so that no other user
 * can guess a key and use it first.
 */
const uploadKey = /^UploadFiles\/\.([a-z\d]+)\/\d{8}\/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\.\1$/i

const quarterHour = 15 * MINUTE
const operations = ['partNumber', 'uploadId', 'uploads']

/** Simulates the object storage. It knows no logins: it checks its own credentials, policies and signatures. */
export class ObjectStorage {
  private readonly uploads = new PartUploads()

  constructor(
    private readonly store: Store,
    private readonly files: FileStore,
    private readonly faults: TestFaults,
  ) {}

  async answer(exchange: HttpExchange): Promise<void> {
    const { request, response, path } = exchange
    response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT, DELETE')
    response.setHeader('Access-Control-Allow-Headers', '*, Authorization')
    response.setHeader('Access-Control-Expose-Headers', 'ETag, Content-Length, Content-Range, Accept-Ranges')
    if (request.method === 'OPTIONS') return void response.writeHead(204).end()
    if (await this.meetsTrouble(exchange)) return
    try {
      if (request.method === 'GET' || request.method === 'HEAD') await serveStoredFile(this.files, exchange)
      else if (path === storagePath) await this.storeForm(exchange)
      else await this.storePart(exchange)
    } catch (error) {
      if (!(error instanceof StorageRejection)) throw error
      response.writeHead(error.status, { 'Content-Type': 'application/xml' })
      response.end(`<Error><Code>${error.code}</Code></Error>`)
    }
  }

  /**
   * Applies a fault that a test has ordered for e.g. "ObjectStorage/GET". `cut` breaks the connection of an upload
   * after a part of the file has arrived. Returns true if the request has failed.
   */
  private async meetsTrouble({ request, response }: HttpExchange): Promise<boolean> {
    const fault = this.faults.take(`/ObjectStorage/${request.method}`)
    if (fault?.delay) await wait(fault.delay)
    if (fault?.cut) request.once('data', () => request.destroy())
    else if (fault?.status) response.writeHead(fault.status).end()
    return Boolean(fault?.cut || fault?.status)
  }

  private async storeForm({ request, response }: HttpExchange): Promise<void> {
    const form = await parseMultipartForm(
      request.headers,
      await readBody(request, (start) => hasKnownUploadToken(this.store, start)),
    )
    const field = (name: string) => String(form.get(name) ?? '')
    const file = form.get('file')
    if (!(file instanceof Blob) || !field('key')) throw new StorageRejection(400, 'InvalidArgument')
    const policy = field('policy')
    const claim = {
      id: field('OSSAccessKeyId'),
      token: field('x-oss-security-token'),
      signature: field('signature'),
      text: policy,
    }
    if (!findSigningCredentials(this.store, claim)) throw new StorageRejection(403, 'SignatureDoesNotMatch')
    checkPolicy(policy, file.size)
    await this.storeNew(field('key'), Buffer.from(await file.arrayBuffer()))
    response.writeHead(Number(field('success_action_status')) || 204).end()
  }

  /** Stores an uploaded file. Refuses to replace an existing one, whoever sends it. */
  private async storeNew(key: string, content: Buffer): Promise<void> {
    if (!uploadKey.test(key)) throw new StorageRejection(403, 'AccessDenied')
    if (await this.files.get(key)) throw new StorageRejection(409, 'FileAlreadyExists')
    if (!(await hasClaimedType(key, content))) throw new StorageRejection(400, 'InvalidContent')
    await this.files.put(key, content)
  }

  private async storePart({ request, response, path, query }: HttpExchange): Promise<void> {
    this.checkSignature(request, path, query)
    const body = await readBody(request, () => true)
    const key = path.slice(storagePath.length)
    if (request.method === 'POST' && query.has('uploads')) {
      const id = this.uploads.begin(key)
      response.end(`<InitiateMultipartUploadResult><UploadId>${id}</UploadId></InitiateMultipartUploadResult>`)
      return
    }
    const id = query.get('uploadId') ?? ''
    if (request.method === 'PUT') {
      response.setHeader('ETag', this.uploads.add(id, key, Number(query.get('partNumber')), body))
    } else {
      if (request.method === 'POST') await this.storeNew(key, this.uploads.join(id, key, body.toString()))
      this.uploads.end(id, key)
    }
    response.writeHead(request.method === 'DELETE' ? 204 : 200).end()
  }

  private checkSignature({ method, headers }: IncomingMessage, path: string, query: URLSearchParams): void {
    const [, id, signature] = /^OSS ([^:]+):(.+)$/.exec(headers.authorization ?? '') ?? []
    const date = String(headers['x-oss-date'])
    const own = Object.keys(headers)
      .filter((name) => name.startsWith('x-oss-'))
      .sort()
    const operation = operations
      .filter((name) => query.has(name))
      .map((name) => (query.get(name) ? `${name}=${query.get(name)}` : name))
      .join('&')
    const text = [
      method,
      headers['content-md5'] ?? '',
      headers['content-type'] ?? '',
      date,
      ...own.map((name) => `${name}:${String(headers[name])}`),
      `/${storageBucket}/${path.slice(storagePath.length)}${operation && `?${operation}`}`,
    ].join('\n')
    const claim = { id: id ?? '', token: String(headers['x-oss-security-token']), signature: signature ?? '', text }
    if (!findSigningCredentials(this.store, claim)) throw new StorageRejection(403, 'SignatureDoesNotMatch')
    if (!(Math.abs(Date.parse(date) - Date.now()) < quarterHour))
      throw new StorageRejection(403, 'RequestTimeTooSkewed')
  }
}

function checkPolicy(text: string, size: number): void {
  const { expiration, conditions } = JSON.parse(Buffer.from(text, 'base64').toString()) as {
    expiration: string
    conditions: [rule: string, least: number, most: number][]
  }
  if (!(Date.parse(expiration) > Date.now())) throw new StorageRejection(403, 'AccessDenied')
  const [, least = 0, most = Infinity] = conditions.find(([rule]) => rule === 'content-length-range') ?? []
  if (size < least || size > most) throw new StorageRejection(400, 'EntityTooLarge')
}
