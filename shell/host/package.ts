const ANSWER_WITHIN = 1000

/** The application itself did not come, or not whole; everything else that fails at the start is the phone's storage. */
export class IncompleteError extends Error {}

/**
 * A build that arrived during a run takes over once the application has been closed. To ask for it here could hold the
 * start for as long as the old one still fetches anything.
 */
export async function registerPackage(): Promise<void> {
  const { serviceWorker } = navigator
  const servedBy = serviceWorker.controller
  const { active } = await serviceWorker.register('/sw.js')
  if (!servedBy || !active || active === servedBy) return
  // It took over after the old one had sent this page: all pages must be of one build.
  location.reload()
  await new Promise(() => undefined)
}

/** While the running build still fetches its pages, the browser lets no newer one take over. */
function stopFetching(running: ServiceWorker | null): Promise<unknown> {
  const { port1, port2 } = new MessageChannel()
  const stopped = new Promise((resolve) => {
    port1.onmessage = resolve
  })
  running?.postMessage('leave', [port2])
  return Promise.race([stopped, new Promise((resolve) => setTimeout(resolve, ANSWER_WITHIN))])
}

/** The open pages are of the earlier build: they must not go on. */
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

/** False when there is none but the running one. */
export async function startNewestBuild(): Promise<boolean> {
  const registration = await navigator.serviceWorker.ready
  await registration.update()
  if (registration.installing) await settled(registration.installing)
  if (!registration.waiting) return false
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
