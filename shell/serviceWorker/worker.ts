import { isCacheFullError } from '../services/fullPhone'
import { isPhoneFile, respondWithPhoneFile } from './phoneFiles'
import { isPictureFromRecord, fetchPictureFromRecord } from './pictures'
import { SETTINGS_PATH, fetchSettings } from './settings'

declare const self: ServiceWorkerGlobalScope

/** Set by the build: the files that the application needs to start, all its other files, and its version. */
declare const START: string[]
declare const REST: string[]
declare const VERSION: string
/** SHA-256 of each file, as Base64. */
declare const HASHES: Record<string, string>

const PACKAGE = `package-${VERSION}`

async function fetchBuild(cache: Cache) {
  await cache.addAll([...START, SETTINGS_PATH])
  // The first build starts at once. A later one waits, as all open pages must be of one build.
  if (!self.registration.active) return self.skipWaiting()
  // Stores all files now: this build may start without a network, and then deletes the earlier build's files.
  for (const file of [...START, ...REST]) await takeOver(cache, file)
}

const isPackage = (name: string) => name.startsWith('package-')

/** Stores the files of this build. If the phone is full, deletes them again, to leave the space to the user's work. */
async function install() {
  const packages = (await caches.keys()).filter(isPackage)
  // True when the running build, which is the oldest, or a waiting build uses the same cache: only this script has
  // changed then.
  const isShared = packages[0] === PACKAGE || (self.registration.waiting !== null && packages.includes(PACKAGE))
  const cache = await caches.open(PACKAGE)
  await fetchBuild(cache).catch(async (error: Error) => {
    if (!isShared && isCacheFullError(error)) {
      // Deletes each file, as a browser frees the space of a whole cache only when this script has ended.
      for (const file of await cache.keys()) await cache.delete(file)
      await caches.delete(PACKAGE)
    }
    throw error
  })
}

/** Some browsers lack `addRoutes`, and so do TypeScript's types. */
interface RoutingEvent extends ExtendableEvent {
  addRoutes?(rule: { condition: { requestMethod: string }; source: 'network' }): Promise<void>
}

self.addEventListener('install', (event: RoutingEvent) => {
  // Sends POST requests directly to the network: this script never handles them, and the browser would have to start it
  // first.
  void event.addRoutes?.({ condition: { requestMethod: 'POST' }, source: 'network' })
  event.waitUntil(install())
})

self.addEventListener('activate', (event) => {
  event.waitUntil(
    (async () => {
      for (const name of await caches.keys()) {
        // Caches are listed by age: the later ones are of newer builds, which may still be loading.
        if (name === PACKAGE) break
        if (isPackage(name)) await caches.delete(name)
      }
      await self.clients.claim()
    })(),
  )
})

self.addEventListener('message', (event) => {
  if (event.data === 'activate') void self.skipWaiting()
  if (event.data === 'keep') event.waitUntil((keeping = keeping.then(keepRest)))
  if (event.data === 'leave') {
    leaving.abort()
    void keeping.then(() => event.ports[0]?.postMessage('left'))
  }
})

/**
 * Fetches a file of this build. Asks the server again if the browser's cache holds something else: an earlier build's
 * file, or a network's login page.
 */
async function fetchFile(file: string, signal?: AbortSignal): Promise<Response> {
  const answer = await fetch(file, { signal })
  return (await isSound(file, answer)) ? answer : fetch(file, { signal, cache: 'no-cache' })
}

/**
 * Stores a file if its content is right. A wrong one would only be noticed when there is no network to load it again.
 */
async function keep(cache: Cache, file: string, answer: Response) {
  if (answer.status === 200 && (await isSound(file, answer))) await cache.put(file, answer.clone())
}

const CODE = /\.(js|css)$/

/**
 * Stores a file of a new build, copied from an earlier build if it hasn't changed. Throws if the server refuses a
 * script or a style: without them pages wouldn't open offline, so the earlier build stays in use.
 */
async function takeOver(cache: Cache, file: string) {
  const kept = await cache.match(file)
  if (kept && (await isSound(file, kept))) return
  const earlier = await caches.match(file)
  const answer = earlier && (await isSound(file, earlier)) ? earlier : await fetchFile(file)
  // Some servers respond with the start page instead of a missing file.
  const isMissing = !answer.ok || answer.headers.get('content-type')?.startsWith('text/html')
  if (isMissing && CODE.test(file)) throw new Error(`The server doesn't have ${file}: ${answer.status}`)
  await keep(cache, file, answer)
}

let keeping: Promise<unknown> = Promise.resolve()
const leaving = new AbortController()

async function keepRest() {
  const { signal } = leaving
  const cache = await caches.open(PACKAGE)
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname))
  for (const file of REST) {
    if (signal.aborted) return
    if (kept.has(file)) continue
    await fetchFile(file, signal)
      .then((answer) => keep(cache, file, answer))
      .catch(() => undefined)
  }
}

/** Tells the phone's page which notification was tapped, and opens the page if it is closed. */
async function passOnTap(tapped: unknown) {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  const phone = pages.find(({ frameType }) => frameType === 'top-level')
  if (!phone) return (await self.clients.openWindow('/'))?.postMessage({ tapped })
  phone.postMessage({ tapped })
  await phone.focus()
}

self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(passOnTap(event.notification.data))
})

/**
 * Whether a file has the content that the build gave it. Checked at each use, as any page of this origin can change
 * stored files. The hashes are safe: only an update from the server changes this script.
 */
async function isSound(name: string, kept: Response): Promise<boolean> {
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', await kept.clone().arrayBuffer()))
  return btoa(String.fromCharCode(...hash)) === HASHES[name]
}

/**
 * A policy by which the browser reports frames that leave the application. The phone's page learns of them in no other
 * way.
 */
const FRAMES = `frame-src ${['launcher.html', 'application/', 'UILiber/'].map((path) => `${location.origin}/${path}`).join(' ')}`

function withPolicies(page: Response): Response {
  if (!page.ok) return page
  const headers = new Headers(page.headers)
  headers.set('content-security-policy-report-only', FRAMES)
  // The page may have been stored before the web server sent this policy.
  headers.append('content-security-policy', "frame-ancestors 'self'")
  return new Response(page.body, { headers })
}

/** Returns a file of the application. A file that isn't stored yet is fetched and then stored. */
async function packageFile(path: string): Promise<Response> {
  const cache = await caches.open(PACKAGE)
  const name = path === '/' ? '/index.html' : path
  const kept = await cache.match(name)
  if (kept && (await isSound(name, kept))) return kept
  const fresh = await fetchFile(name)
  await keep(cache, name, fresh).catch(() => undefined)
  return fresh
}

self.addEventListener('fetch', (event) => {
  const url = new URL(event.request.url)
  const { origin, pathname } = url
  const isOwn = origin === location.origin && event.request.method === 'GET'
  if (isOwn && isPhoneFile(pathname)) event.respondWith(respondWithPhoneFile(event.request, pathname))
  else if (isPictureFromRecord(event.request, url)) event.respondWith(fetchPictureFromRecord(event.request))
  else if (!isOwn) return
  else if (pathname === SETTINGS_PATH) event.respondWith(caches.open(PACKAGE).then(fetchSettings))
  else if (START.includes(pathname) || REST.includes(pathname) || pathname === '/') {
    const answer = packageFile(pathname)
    event.respondWith(pathname === '/' ? answer.then(withPolicies) : answer)
  }
})
