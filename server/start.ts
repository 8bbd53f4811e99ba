import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { addLargeProject } from './company/company'
import { addManyPeople } from './company/people'
import { expireTokens } from './company/signIns'
import { TestFaults } from './http/faults'
import { handleRequest } from './http/handler'
import { expireStorageCredentials } from './objectStorage/credentials'
import { FileStore } from './objectStorage/files'
import { ObjectStorage } from './objectStorage/storage'
import { PushService, type TestMessage } from './push/phones'
import { fillSamples, LONG_AGO } from './samples/fill'
import { Store } from './store/store'
import { HOUR } from './times'

export { sampleAccounts, samplePassword } from './company/plan'

export interface ServerOptions {
  /** 0: any free port. */
  port: number
  /** The network address to listen on. By default only this machine can connect. */
  host?: string
  /** Stores all data in this folder. Without it the data is lost when the server ends. */
  dataFolder?: string
  /** A folder for generated plans, photos, documents and films, which several servers can share. */
  samples?: string
  /** The folder of the built application, served at the root. */
  site?: string
  /** Serves /_test/…, where browser tests order faults, messages and expired tokens. */
  test?: boolean
  /** Rewrites the responses of actions, so that tests can play servers that write their data differently. */
  rewrite?: (answer: object) => object
  /** How long a login token is valid, in ms. */
  tokenLifetime?: number
  /** Adds a project of about 100,000 rooms, for measurements. */
  largeProject?: boolean
  /** Adds 5000 people to the first project, for measurements. */
  manyPeople?: boolean
  /** Modules of samples/ that shall add thousands of records for measurements, e.g. "openProblems". */
  many?: string[]
}

export interface SampleServer {
  url: string
  faults: TestFaults
  /** Ends the token of every login, so that phones must renew it. */
  expireTokens(): void
  /** Ends all credentials for the object storage that were issued so far. */
  expireCredentials(): void
  /** Sends a push message to a user. */
  push(message: TestMessage): void
  close(): Promise<void>
}

const twoHours = 2 * HOUR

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
  const faults = new TestFaults()
  const files = new FileStore(dataFolder && join(dataFolder, 'files'), samples ? new FileStore(samples) : undefined)
  const storage = new ObjectStorage(store, files, faults)
  const phones = new PushService(store)
  // Marks the messages of the sample records as pushed, so that no phone gets them as news.
  phones.sendNewMessages()
  const context = { store, files, storage, phones, faults, site: site && resolve(site), test, rewrite, tokenLifetime }
  const server = createServer((request, response) => void handleRequest(context, request, response))
  // Keeps idle connections for two minutes: a request that arrives while its connection closes would fail.
  server.keepAliveTimeout = 120_000
  server.listen(port, host)
  await once(server, 'listening')
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    faults,
    expireTokens: () => expireTokens(store),
    expireCredentials: () => expireStorageCredentials(store),
    push: (message) => phones.sendTest(message),
    async close() {
      server.close()
      server.closeAllConnections()
      await once(server, 'close')
      store.close()
    },
  }
}
