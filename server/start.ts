import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { addLargeProject } from './company/company'
import { addManyPeople } from './company/people'
import { expireTokens } from './company/signIns'
import { Faults } from './http/faults'
import { handle } from './http/handler'
import { expireCredentials } from './objectStorage/credentials'
import { FileStore } from './objectStorage/files'
import { ObjectStorage } from './objectStorage/storage'
import { Phones, type TestMessage } from './push/phones'
import { fillSamples, LONG_AGO } from './samples/fill'
import { Store } from './store/store'

export { sampleAccounts, samplePassword } from './company/plan'

export interface ServerOptions {
  /** 0 takes a free one. */
  port: number
  /** The network address to listen on: only this machine's own, unless told otherwise. */
  host?: string
  /** Keeps everything across restarts; without it, it stays in memory. */
  dataFolder?: string
  /** Where servers that share this folder find the drawings and films that one of them has made. */
  samples?: string
  /** The folder of the built application, served at the root. */
  site?: string
  /** Lets browser tests ask for trouble at /_test/faults. */
  test?: boolean
  /** Writes the answers of actions in another way, as other servers do. */
  rewrite?: (answer: object) => object
  /** How long a login token is good, in ms. */
  tokenLifetime?: number
  /** Adds a project of 100,000 rooms. */
  largeProject?: boolean
  /** Adds five thousand people to the first project. */
  manyPeople?: boolean
  /** Modules of samples/ that add their thousands of records, such as "openProblems". */
  many?: string[]
}

export interface SampleServer {
  url: string
  faults: Faults
  /** Every login must be renewed. */
  expireTokens(): void
  /** The object storage refuses whoever comes with credentials of now. */
  expireCredentials(): void
  /** Somebody gets a message. */
  push(message: TestMessage): void
  close(): Promise<void>
}

const twoHours = 2 * 60 * 60 * 1000

export async function startServer(options: ServerOptions): Promise<SampleServer> {
  const {
    port,
    host = '127.0.0.1',
    dataFolder,
    samples,
    site,
    test = false,
    rewrite,
    tokenLifetime = twoHours,
  } = options
  const store = new Store(dataFolder)
  await fillSamples(store, options.many)
  if (options.largeProject) store.changeAt(Date.now() - LONG_AGO, () => addLargeProject(store))
  if (options.manyPeople) addManyPeople(store)
  const faults = new Faults()
  const files = new FileStore(dataFolder && join(dataFolder, 'files'), samples ? new FileStore(samples) : undefined)
  const storage = new ObjectStorage(store, files, faults)
  const phones = new Phones(store)
  // What happened before anybody could listen is no news.
  phones.send()
  const context = { store, files, storage, phones, faults, site: site && resolve(site), test, rewrite, tokenLifetime }
  const server = createServer((request, response) => void handle(context, request, response))
  // A phone that has just been asleep, or a busy test, mustn't send into a connection that closes at that moment.
  server.keepAliveTimeout = 120_000
  server.listen(port, host)
  await once(server, 'listening')
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    faults,
    expireTokens: () => expireTokens(store),
    expireCredentials: () => expireCredentials(store),
    push: (message) => phones.sendTest(message),
    async close() {
      server.close()
      server.closeAllConnections()
      await once(server, 'close')
      store.close()
    },
  }
}
