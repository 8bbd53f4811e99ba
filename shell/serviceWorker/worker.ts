import { lacksRoom } from '../services/fullPhone'
import { isPhoneFile, phoneFile } from './phoneFiles'
import { isNamedPicture, namedPicture } from './pictures'
import { SETTINGS, settings } from './settings'

declare const self: ServiceWorkerGlobalScope

/** Put in by the build: what the application needs to start, everything else of the package, and their version. */
declare const START: string[]
declare const REST: string[]
declare const VERSION: string
/** SHA-256 of each file, as Base64. */
declare const HASHES: Record<string, string>

const PACKAGE = `package-${VERSION}`

async function fetchBuild(cache: Cache) {
  await cache.addAll([...START, SETTINGS])
  // The first build starts at once; a later one waits until the application closes: all pages are of one build.
  if (!self.registration.active) return self.skipWaiting()
  // It may start in a basement, and the pages of the earlier build go when it does.
  for (const file of [...START, ...REST]) await takeOver(cache, file)
}

const isPackage = (name: string) => name.startsWith('package-')

/**
 * A build that finds no room gives back what it has taken, also when it was cut off before: the work of the phone's user
 * needs it.
 */
async function install() {
  const packages = (await caches.keys()).filter(isPackage)
  // Where no other file has changed, it shares the package of the running build, which is the oldest, or of a waiting one.
  const isShared = packages[0] === PACKAGE || (self.registration.waiting !== null && packages.includes(PACKAGE))
  const cache = await caches.open(PACKAGE)
  await fetchBuild(cache).catch(async (error: Error) => {
    if (!isShared && lacksRoom(error)) {
      // A browser frees the room of a whole cache only when this script has ended.
      for (const file of await cache.keys()) await cache.delete(file)
      await caches.delete(PACKAGE)
    }
    throw error
  })
}

/** Not every browser can be told, and not every compiler knows. */
interface RoutingEvent extends ExtendableEvent {
  addRoutes?(rule: { condition: { requestMethod: string }; source: 'network' }): Promise<void>
}

self.addEventListener('install', (event: RoutingEvent) => {
  // This script answers nothing that is posted. After half a minute without a request the browser has put it to rest, and
  // would wake it first.
  void event.addRoutes?.({ condition: { requestMethod: 'POST' }, source: 'network' })
  event.waitUntil(install())
})

self.addEventListener('activate', (event) => {
  event.waitUntil(
    (async () => {
      for (const name of await caches.keys()) {
        // Those after it are of newer builds, which may still be on their way.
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

/** The browser may have kept the file of an earlier build, or what a network has once shown in its place. */
async function fetchFile(file: string, signal?: AbortSignal): Promise<Response> {
  const answer = await fetch(file, { signal })
  return (await isSound(file, answer)) ? answer : fetch(file, { signal, cache: 'no-cache' })
}

/** Anything else in the place of a file would be noticed only in a basement. */
async function keep(cache: Cache, file: string, answer: Response) {
  if (answer.status === 200 && (await isSound(file, answer))) await cache.put(file, answer.clone())
}

const CODE = /\.(js|css)$/

/**
 * Most files of a new build are those of the one that runs. A server may refuse some, mostly when all phones ask for them at
 * once: without its code, a build would open no page in a basement, and the earlier one goes on until it has all of it.
 */
async function takeOver(cache: Cache, file: string) {
  const kept = await cache.match(file)
  if (kept && (await isSound(file, kept))) return
  const earlier = await caches.match(file)
  const answer = earlier && (await isSound(file, earlier)) ? earlier : await fetchFile(file)
  if (!answer.ok && CODE.test(file)) throw new Error(`The server refuses ${file}: ${answer.status}`)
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

/** The phone's page opens what the notification is about. */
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
 * A browser lets every page of the application's origin write into the package, at any moment. So each file is compared
 * with its hash whenever it is handed out, and fetched anew when it was changed. The hashes are part of this script,
 * which only an update from the server replaces.
 */
async function isSound(name: string, kept: Response): Promise<boolean> {
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', await kept.clone().arrayBuffer()))
  return btoa(String.fromCharCode(...hash)) === HASHES[name]
}

/** Of frames that go elsewhere, also by themselves, a browser tells the phone's own page only by reporting them. */
const FRAMES = `frame-src ${['launcher.html', 'application/', 'UILiber/'].map((path) => `${location.origin}/${path}`).join(' ')}`

function withReports(page: Response): Response {
  if (!page.ok) return page
  const headers = new Headers(page.headers)
  headers.set('content-security-policy-report-only', FRAMES)
  return new Response(page.body, { headers })
}

/** What somebody has opened stays, also when the phone stops before the whole package is kept. */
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
  if (isOwn && isPhoneFile(pathname)) event.respondWith(phoneFile(event.request, pathname))
  else if (isNamedPicture(event.request, url)) event.respondWith(namedPicture(event.request))
  else if (!isOwn) return
  else if (pathname === SETTINGS) event.respondWith(caches.open(PACKAGE).then(settings))
  else if (START.includes(pathname) || REST.includes(pathname) || pathname === '/') {
    const answer = packageFile(pathname)
    event.respondWith(pathname === '/' ? answer.then(withReports) : answer)
  }
})
