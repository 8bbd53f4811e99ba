/*
 * Checks with a fake clock when a list is renewed on the return of the phone, which a `focus`
 * event imitates. One list lives through all steps, so each step starts from the rows and the
 * elapsed time that the previous one left.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useList } from './list'
import { useRenewal } from './renewal'

const HOUR = 3_600_000
const scope = effectScope()

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('a phone that is taken out after an hour shows what others have done, but changes nothing under busy hands', async () => {
  const page = memoryPhone.current
  page.show()
  let answer = () => Promise.resolve([{ id: 1, Status: '待整改' }])
  let isAtWork = false
  const list = scope.run(() => {
    const loaded = useList({ id: 'id', load: () => answer() })
    useRenewal(
      () => loaded,
      () => isAtWork,
    )
    return loaded
  })!
  /** What stands in the list after the phone has been away for so long. */
  async function takenOut(after: number) {
    await vi.advanceTimersByTimeAsync(after)
    dispatchEvent(new Event('focus'))
    await vi.advanceTimersByTimeAsync(100)
    return [list.state, list.rows[0]?.Status]
  }
  // Lets the first load end with the old status before `answer` is replaced.
  await vi.advanceTimersByTimeAsync(0)

  answer = () => Promise.resolve([{ id: 1, Status: '已销项' }])
  // One minute away is too short for a renewal.
  expect(await takenOut(HOUR / 60)).toEqual(['ready', '待整改'])
  isAtWork = true
  expect(await takenOut(HOUR)).toEqual(['ready', '待整改'])
  isAtWork = false
  const next = memoryPhone.create({ id: 'next', address: '_www/application/index.html#/next' })
  next.show()
  expect(await takenOut(HOUR)).toEqual(['ready', '待整改'])
  next.close()
  // No further hour is needed: the renewals that were held back haven't used up the long absence.
  expect(await takenOut(0)).toEqual(['ready', '已销项'])

  answer = () => Promise.reject(new Error('a basement'))
  // A failed renewal keeps the old rows and the state `ready`, instead of showing an error.
  expect(await takenOut(HOUR)).toEqual(['ready', '已销项'])
})
