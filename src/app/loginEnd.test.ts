import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { returnToLogin } from './loginEnd'

const logins = () => memoryPhone.views.filter(({ address }) => address.endsWith('#/login'))

it.each([
  ['have saved their work', 1000],
  ['have not responded for two seconds', 2000],
])('after two calls, one login page opens as soon as the other pages %s', async (_, time) => {
  vi.useFakeTimers()
  memoryPhone.reset()
  const form = memoryPhone.create({ id: 'form', address: '_www/application/index.html#/checkProblemAdd' })
  form.exposed.set('loginEnds', () =>
    time < 2000 ? new Promise((kept) => setTimeout(kept, time)) : new Promise(() => {}),
  )
  const leaving = Promise.all([returnToLogin(), returnToLogin()])
  await vi.advanceTimersByTimeAsync(time - 1)
  expect(logins()).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  await leaving
  expect(logins()).toHaveLength(1)
  vi.useRealTimers()
})
