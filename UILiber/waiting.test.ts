import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { memoryPhone } from '../tests/support/memoryPhone'

it('a waiting layer shows its close button when touched, except while its page keeps it open', async () => {
  const extras = { clickClose: true, backEvent: null }
  const layer = (memoryPhone.current = memoryPhone.create({ id: 'waiting', address: '', extras }))
  const markup = readFileSync(join(import.meta.dirname, 'waiting.html'), 'utf8')
  document.body.innerHTML = /<body>(.*)<script/s.exec(markup)![1]!
  await import('./waiting')
  const isOffered = (touch = true) => {
    if (touch) document.querySelector<HTMLElement>('.mask')!.click()
    return !document.querySelector<HTMLElement>('.close')!.hidden
  }
  expect([isOffered(false), isOffered()]).toEqual([false, true])
  layer.call('hold', true)
  expect([isOffered(false), isOffered()]).toEqual([false, false])
  layer.call('hold', false)
  expect(isOffered()).toBe(true)
})
