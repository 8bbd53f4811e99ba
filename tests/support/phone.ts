import { Storage } from 'happy-dom'
import { afterAll, vi } from 'vitest'

// Test files run one after the other in one worker, which saves most of their time. This file removes what each of them
// leaves behind: modules, page content, timers and listeners.
vi.resetModules()

const undone: (() => void)[] = []

/** Records the calls of `target[name]`, and runs `undo` for each of them at the end of the test file. */
function watch<T extends object>(target: T, name: keyof T & string, undo: (answer: unknown, given: unknown[]) => void) {
  const original = target[name] as (...given: unknown[]) => unknown
  const watched = (...given: unknown[]) => {
    const answer = original.apply(target, given)
    undone.push(() => undo(answer, given))
    return answer
  }
  // Copies the function's own properties: Node's `promisify` finds a timer's promise version there.
  Object.assign(target, { [name]: Object.defineProperties(watched, Object.getOwnPropertyDescriptors(original)) })
  undone.push(() => Object.assign(target, { [name]: original }))
}

for (const name of ['setTimeout', 'setInterval'] as const)
  watch(globalThis, name, (timer) => clearTimeout(timer as NodeJS.Timeout))
const hasPage = 'document' in globalThis
for (const target of hasPage ? [window, document] : [])
  watch(target, 'addEventListener', (_, given) => target.removeEventListener(...(given as [string, () => void])))

// Vue ignores bubbling events in the millisecond in which it has added their listener. A test can be that quick, and
// Infinity turns this off.
if (hasPage) Object.assign(Event.prototype, { _vts: Infinity })

// Since version 25 Node has storages of its own, and Vitest leaves them in place of the page's.
if (hasPage) Object.assign(globalThis, { localStorage: new Storage(), sessionStorage: new Storage() })

/** How long `vi.waitFor` and `vi.waitUntil` wait by default, in ms: enough for a busy machine. */
const PATIENCE = 20_000
const { waitFor, waitUntil } = vi
vi.waitFor = (condition, options = PATIENCE) => waitFor(condition, options)
vi.waitUntil = (condition, options = PATIENCE) => waitUntil(condition, options)

afterAll(async () => {
  vi.useRealTimers().unstubAllGlobals().unstubAllEnvs()
  // A module that finishes loading later would replace the next test file's copy of it.
  await vi.dynamicImportSettled()
  Object.assign(vi, { waitFor, waitUntil })
  for (const undo of undone) undo()
  if (hasPage) document.body.replaceChildren()
})

const { memoryPhone } = await import('./memoryPhone')
// The code under test connects to this phone when it first imports the shell's client.
Object.assign(globalThis, { phone: memoryPhone })
