import type { IncomingMessage, ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import packageJson from '../../package.json' with { type: 'json' }
import { respondAsVideoService, isCloudVideoPath } from '../cameras/cloudVideo'
import { passCodes } from '../company/passCodes'
import { expireTokens, signIns } from '../company/signIns'
import type { FileStore } from '../objectStorage/files'
import { isStoragePath, type ObjectStorage } from '../objectStorage/storage'
import { isPushPath, type PushService, type TestMessage } from '../push/phones'
import type { Store } from '../store/store'
import { serveWebSitePage, isWebSitePath } from '../website'
import { isOfficeViewerPath, showOfficeFile } from '../website/officeViewer'
import { readBody, BodyTooLarge } from './body'
import { findAction } from './controllers'
import type { TestFault, TestFaults } from './faults'
import { encodeJsonInChunks } from './json'
import { performAction, createResponse } from './perform'
import { serveSettings, serveApplicationFile } from './site'

export interface ServerContext {
  store: Store
  files: FileStore
  storage: ObjectStorage
  phones: PushService
  faults: TestFaults
  site: string | undefined
  test: boolean
  rewrite: ((answer: object) => object) | undefined
  tokenLifetime: number
}

export type HttpExchange = { request: IncomingMessage; response: ServerResponse; path: string; query: URLSearchParams }

const versionPath = '/appDownload/appDownloadConfig2.json'
const newest = { lastVersionStr: packageJson.version, pagePath: 'index.html' }

export async function handleRequest(
  context: ServerContext,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  try {
    const { pathname, searchParams: query } = new URL(`http://localhost${request.url}`)
    await answer(context, { request, response, path: decodeURIComponent(pathname), query })
  } catch (error) {
    if (response.destroyed) return
    if (error instanceof BodyTooLarge) return void response.writeHead(413, { Connection: 'close' }).end()
    const isAddress = error instanceof URIError || (error as NodeJS.ErrnoException).code === 'ERR_INVALID_URL'
    if (!isAddress) console.error(error)
    if (response.headersSent) response.destroy()
    else response.writeHead(isAddress ? 400 : 500).end()
  }
}

async function answer(context: ServerContext, exchange: HttpExchange): Promise<void> {
  const { request, response, path } = exchange
  allowOtherAddresses(response)
  const isControl = context.test && path.startsWith('/_test/')
  if (context.faults.vanished && !isControl) request.socket.destroy()
  else if (isStoragePath(path)) await context.storage.answer(exchange)
  else if (isCloudVideoPath(path)) await respondAsVideoService(context.store, exchange)
  else if (request.method === 'OPTIONS') response.writeHead(204).end()
  else if (isControl) await control(context, exchange)
  else if (isPushPath(path)) listen(context, exchange)
  else if (path === versionPath) await answerData(context, exchange, () => ({ ANDROID: newest, IOS: newest }))
  else if (isWebSitePath(path)) serveWebSitePage(exchange)
  else if (isOfficeViewerPath(path)) await showOfficeFile(context.files, exchange)
  else if (context.site && path === '/settings.json') await serveSettings(context.site, response)
  else await answerAction(context, exchange)
}

function listen({ phones }: ServerContext, { response, query }: HttpExchange): void {
  const clientID = query.get('clientID')
  if (clientID) phones.listen(clientID, response)
  else response.writeHead(400).end()
}

/** Allows requests from other origins: the application may be served from another address than this server. */
function allowOtherAddresses(response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
  response.setHeader('Access-Control-Expose-Headers', 'Date')
  response.setHeader('Access-Control-Max-Age', '86400')
}

/** The client's address. Behind a proxy on this machine it is the last entry of `X-Forwarded-For`. */
function senderOf({ socket, headers }: IncomingMessage): string {
  const address = socket.remoteAddress ?? ''
  const isProxy = /^(::1|(::ffff:)?127\..*)$/.test(address)
  return (isProxy && headers['x-forwarded-for']?.toString().split(',').at(-1)?.trim()) || address
}

async function answerAction(context: ServerContext, exchange: HttpExchange): Promise<void> {
  const { request, response, path, query } = exchange
  const action = await findAction(path)
  if (action !== undefined) {
    const { store, files, tokenLifetime, rewrite = (answer) => answer } = context
    // Uploads have their token in the address. A large body is read even if the token has expired: the response then
    // makes the phone renew it.
    const body = await readBody(
      request,
      () => store.table(signIns).where({ token: query.get('token') ?? '' }).length > 0,
    )
    const incoming = { query, headers: request.headers, sender: senderOf(request), body, store, files, tokenLifetime }
    await answerData(context, exchange, async () => rewrite(await performAction(action, incoming)))
    context.phones.sendNewMessages()
  } else if (context.site && (request.method === 'GET' || request.method === 'HEAD')) {
    await serveApplicationFile(context.site, path, request, response)
  } else {
    response.writeHead(404).end()
  }
}

async function answerData(
  { faults }: ServerContext,
  { response, path }: HttpExchange,
  make: () => unknown,
): Promise<void> {
  const fault = faults.take(path)
  const waitForIt = async () => {
    if (fault?.delay) await wait(fault.delay)
    await fault?.until
  }
  if (!fault?.after) await waitForIt()
  if (fault && !fault.after && fail(fault, response)) return
  const data = await make()
  if (fault?.after) await waitForIt()
  if (fault && fail(fault, response)) return
  sendJson(response, data)
}

/** Sends the failure that the fault describes. Returns false if the fault only delays the response. */
function fail({ cut, status, state, msg }: TestFault, response: ServerResponse): boolean {
  if (cut) response.destroy()
  else if (status) response.writeHead(status).end()
  else if (state !== undefined) sendJson(response, createResponse(state, { Msg: msg }))
  else return false
  return true
}

function sendJson(response: ServerResponse, data: unknown): void {
  const chunks = encodeJsonInChunks(data)
  response.writeHead(200, {
    'Content-Type': 'application/json; charset=utf-8',
    'Cache-Control': 'no-store',
    'Content-Length': chunks.reduce((sum, { length }) => sum + length, 0),
  })
  for (const chunk of chunks) response.write(chunk)
  response.end()
}

/**
 * For browser tests: POST /_test/faults adds a fault or sets `vanished`, DELETE clears both. POST /_test/push sends a
 * message, POST /_test/expireTokens ends all tokens. GET /_test/codes returns the codes sent by text message.
 */
async function control(
  { faults, phones, store }: ServerContext,
  { request, response, path }: HttpExchange,
): Promise<void> {
  if (path === '/_test/codes') return sendJson(response, store.table(passCodes).all())
  if (path === '/_test/expireTokens') {
    expireTokens(store)
  } else if (path === '/_test/push') {
    phones.sendTest((await json(request)) as TestMessage)
  } else if (request.method === 'DELETE') {
    faults.clear()
  } else {
    const { vanished, ...fault } = (await json(request)) as TestFault & { vanished?: boolean }
    if (vanished === undefined) faults.add(fault)
    else faults.vanished = vanished
  }
  response.writeHead(204).end()
}
