/** The application itself did not come, or not whole; everything else that fails at the start is the phone's storage. */
export class IncompleteError extends Error {}

/** A build that arrived during the last run takes over now, before a page of the old one, or the database, is open. */
export async function takeNewBuild(): Promise<void> {
  const { serviceWorker } = navigator
  const servedBy = serviceWorker.controller
  const { waiting, active } = await serviceWorker.register('/sw.js')
  const newest = waiting ?? active
  if (!servedBy || newest === servedBy) return
  // The browser may have let the new one take over by itself, after the old one had sent this page.
  if (serviceWorker.controller !== newest) await activate(waiting)
  location.reload()
  await new Promise(() => undefined)
}

/** The open pages are of the earlier build: they must not go on. */
async function activate(worker: ServiceWorker | null) {
  const changed = new Promise((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true })
  })
  worker?.postMessage('activate')
  await changed
}

const settled = (worker: ServiceWorker) => new Promise<void>((resolve) => {
  worker.addEventListener('statechange', () => resolve(), { once: true })
})

/** False when there is none but the running one. */
export async function startNewestBuild(): Promise<boolean> {
  const registration = await navigator.serviceWorker.ready
  await registration.update()
  if (registration.installing) await settled(registration.installing)
  if (!registration.waiting) return false
  // Left to the next page, it may take the browser half a minute.
  await activate(registration.waiting)
  location.reload()
  return true
}

/** Pages that open before the service worker answers would find none of the phone's pictures. */
export async function packageReady(): Promise<void> {
  const registration = await navigator.serviceWorker.getRegistration()
  if (registration?.installing && !registration.active) await settled(registration.installing)
  // After a failed installation nothing would ever be ready.
  if (!registration?.waiting && !registration?.active) throw new IncompleteError('The package could not be kept')
  await navigator.serviceWorker.ready
}

/** Pages that nobody has opened yet are kept too, behind what the user waits for. */
export async function keepPackage(): Promise<void> {
  const { active } = await navigator.serviceWorker.ready
  active?.postMessage('keep')
}
