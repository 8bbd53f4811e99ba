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

/** Pages that nobody has opened yet are kept too, behind what the user waits for. */
export async function keepPackage(): Promise<void> {
  const { active } = await navigator.serviceWorker.ready
  active?.postMessage('keep')
}
