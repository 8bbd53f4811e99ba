const ANSWER_WITHIN = 1000

/**
 * The application wasn't downloaded completely. Any other error at the start is taken for a problem of the phone's
 * storage.
 */
export class IncompletePackageError extends Error {}

/**
 * Registers the service worker. A newer build that is already downloaded isn't activated here, as that could delay the
 * start; it takes over when the application has been closed.
 */
export async function registerServiceWorker(): Promise<void> {
  const { serviceWorker } = navigator
  const servedBy = serviceWorker.controller
  const { active } = await serviceWorker.register('/sw.js')
  if (!servedBy || !active || active === servedBy) return
  // A newer build has taken over since this page was loaded. Loads the page again, as all pages must be of one build.
  location.reload()
  await new Promise(() => undefined)
}

/** Stops the downloads of the running service worker: until they end, the browser activates no newer one. */
function stopFetching(running: ServiceWorker | null): Promise<unknown> {
  const { port1, port2 } = new MessageChannel()
  const stopped = new Promise((resolve) => {
    port1.onmessage = resolve
  })
  running?.postMessage('leave', [port2])
  return Promise.race([stopped, new Promise((resolve) => setTimeout(resolve, ANSWER_WITHIN))])
}

/** Activates a newer build. The caller must reload the application then, as the open pages are of the earlier build. */
async function activate(worker: ServiceWorker | null) {
  const changed = new Promise((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true })
  })
  await stopFetching(navigator.serviceWorker.controller)
  worker?.postMessage('activate')
  await changed
}

const settled = (worker: ServiceWorker) =>
  new Promise<void>((resolve) => {
    worker.addEventListener('statechange', () => resolve(), { once: true })
  })

/** Restarts the application with its newest build; returns false when that build is already running. */
export async function startNewestBuild(): Promise<boolean> {
  const registration = await navigator.serviceWorker.ready
  await registration.update()
  if (registration.installing) await settled(registration.installing)
  if (!registration.waiting) return false
  await activate(registration.waiting)
  location.reload()
  return true
}

/** Waits until the service worker handles requests: without it, pages can't show the pictures stored on the phone. */
export async function waitForServiceWorker(): Promise<void> {
  const registration = await navigator.serviceWorker.getRegistration()
  if (registration?.installing && !registration.active) await settled(registration.installing)
  // After a failed installation, `ready` would never resolve.
  if (!registration?.waiting && !registration?.active) throw new IncompletePackageError('The package could not be kept')
  await navigator.serviceWorker.ready
}

/**
 * Lets the service worker store the rest of the application in the background, so that all pages open without a
 * network.
 */
export async function storeWholePackage(): Promise<void> {
  const { active } = await navigator.serviceWorker.ready
  active?.postMessage('keep')
}
