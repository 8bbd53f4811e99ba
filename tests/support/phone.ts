import { afterAll, vi } from 'vitest'

// Files follow each other in one worker, which saves most of their time. None may meet what an earlier one left: its
// modules, its page, or whatever still waits for a time or an event.
vi.resetModules()

const undone: (() => void)[] = []

/** Has a function undone at the end of the file, each time that it is called. */
function watch<T extends object>(target: T, name: keyof T & string, undo: (answer: unknown, given: unknown[]) => void) {
  const original = target[name] as (...given: unknown[]) => unknown
  const watched = (...given: unknown[]) => {
    const answer = original.apply(target, given)
    undone.push(() => undo(answer, given))
    return answer
  }
  // Node's timers carry a version that answers a promise.
  Object.assign(target, { [name]: Object.defineProperties(watched, Object.getOwnPropertyDescriptors(original)) })
  undone.push(() => Object.assign(target, { [name]: original }))
}

for (const name of ['setTimeout', 'setInterval'] as const)
  watch(globalThis, name, (timer) => clearTimeout(timer as NodeJS.Timeout))
const hasPage = 'document' in globalThis
for (const target of hasPage ? [window, document] : [])
  watch(target, 'addEventListener', (_, given) => target.removeEventListener(...(given as [string, () => void])))

// Of the millisecond in which it has drawn something, Vue passes over what is heard twice; a test can be that quick.
if (hasPage) Object.assign(Event.prototype, { _vts: Infinity })

/** A busy machine takes its time, and changes no result. */
const PATIENCE = 20_000
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options = PATIENCE) => waitFor(condition, options)
vi.waitUntil = (condition, options = PATIENCE) => waitUntil(condition, options)

afterAll(async () => {
  vi.useRealTimers().unstubAllGlobals().unstubAllEnvs()
  // A module that comes late would take the place of the next file's.
  await vi.dynamicImportSettled()
  Object.assign(vi, { waitFor, waitUntil })
  for (const undo of undone) undo()
  if (!hasPage) return
  document.body.replaceChildren()
  localStorage.clear()
  sessionStorage.clear()
})

const { memoryPhone } = await import('./memoryPhone')
// The code under test connects to this phone when it first imports the shell's client.
Object.assign(globalThis, { phone: memoryPhone })
