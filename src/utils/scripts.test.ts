import { expect, it, vi } from 'vitest'
import { hasScript } from './scripts'

/** Raises the event on the next script that is added: the test environment loads no scripts. */
function nextScriptMeets(event: 'load' | 'error') {
  vi.spyOn(document.head, 'append').mockImplementationOnce((script) => {
    const element = document.head.appendChild(Object.assign(script as HTMLScriptElement, { type: 'text/plain' }))
    queueMicrotask(() => element.dispatchEvent(new Event(event)))
  })
}

it('loads a script once, and again after a failure', async () => {
  const address = 'https://server.test/player.js'
  expect(await hasScript(address)).toBeNull()
  nextScriptMeets('error')
  await expect(hasScript(address, true)).rejects.toThrow(address)

  nextScriptMeets('load')
  const [first, second] = await Promise.all([hasScript(address, true), hasScript(address, true)])
  expect(first?.src).toBe(address)
  expect(second).toBe(first)
  expect(document.scripts).toHaveLength(1)
})
