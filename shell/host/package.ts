/** Resolves once the service worker answers for the phone's files, with the build that is current at this start. */
export async function startPackage(): Promise<void> {
  const registration = await navigator.serviceWorker.register('/sw.js')
  // A build that arrived during the last run takes over now, before a page of the old one is open.
  if (registration.waiting && navigator.serviceWorker.controller) {
    const changed = new Promise((resolve) => {
      navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true })
    })
    registration.waiting.postMessage('activate')
    await changed
    location.reload()
    await new Promise(() => undefined)
  }
  await navigator.serviceWorker.ready
}

/** Pages that nobody has opened yet are kept too, behind what the user waits for. */
export async function keepPackage(): Promise<void> {
  const { active } = await navigator.serviceWorker.ready
  active?.postMessage('keep')
}
