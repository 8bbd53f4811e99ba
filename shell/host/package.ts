/** A build that arrived during the last run takes over now, before a page of the old one, or the database, is open. */
export async function takeNewBuild(): Promise<void> {
  const { serviceWorker } = navigator
  const servedBy = serviceWorker.controller
  const { waiting, active } = await serviceWorker.register('/sw.js')
  const newest = waiting ?? active
  if (!servedBy || newest === servedBy) return
  // The browser may have let the new one take over by itself, after the old one had sent this page.
  if (serviceWorker.controller !== newest) {
    const changed = new Promise((resolve) => {
      serviceWorker.addEventListener('controllerchange', resolve, { once: true })
    })
    waiting?.postMessage('activate')
    await changed
  }
  location.reload()
  await new Promise(() => undefined)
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
  location.reload()
  return true
}

/** Pages that nobody has opened yet are kept too, behind what the user waits for. */
export async function keepPackage(): Promise<void> {
  const { active } = await navigator.serviceWorker.ready
  active?.postMessage('keep')
}
