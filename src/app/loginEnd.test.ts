import { expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { returnToLogin } from './loginEnd'

const logins = () => memoryPhone.views.filter(({ address }) => address.endsWith('#/login'))

it.each([
  ['has its work in safety', 1000],
  ['is too busy to say so', 2000],
])('the one login page, which closes all others, comes as soon as each of them %s', async (_, time) => {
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
