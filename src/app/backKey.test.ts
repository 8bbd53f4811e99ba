/*
 * Drives the back handling through an in-memory phone and compares which views are closed
 * afterwards. Emitting `backbutton` stands for a press by the user, `returnResultTo` for a page
 * that closes itself after a choice. Each test starts from a reset phone with the handler
 * installed anew.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { returnResultTo } from '@/components/chooser/answer'
import { usePanelBackKey } from '@/components/panel'
import { pageAddress } from '@/native/addresses'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { installBackKey } from './backKey'

const open = (id: string, route: string) => memoryPhone.create({ id, address: pageAddress(route) })

beforeEach(() => {
  memoryPhone.reset()
  installBackKey()
  // A root page left over from another test would ask for a second press instead of closing.
  document.__pageType = undefined
})

test('going back closes other views of the same page, unless the user has typed in them', () => {
  const address = memoryPhone.current.address
  const [twin, filled, other] = [open('twin', 'test'), open('filled', 'test'), open('other', 'batchList')]
  expect(twin.address).toBe(address)
  filled.hasInput = true
  memoryPhone.emit('backbutton')
  expect([memoryPhone.current, twin, filled, other].map(({ closed }) => closed)).toEqual([true, true, false, false])
})

test('after a choice, a second open chooser with the same address stays open', () => {
  const waiting = open('waiting', 'test')
  returnResultTo('', '')
  expect([memoryPhone.current.closed, waiting.closed]).toEqual([true, false])
})

test('the back key closes an open panel before its page, but a choice closes the page at once', () => {
  let open = true
  const scope = effectScope()
  scope.run(() =>
    usePanelBackKey(
      () => open,
      () => {
        open = false
      },
    ),
  )
  memoryPhone.emit('backbutton')
  expect([open, memoryPhone.current.closed]).toEqual([false, false])
  // The panel is open again, yet the choice must close the page without closing the panel first.
  open = true
  returnResultTo('', '')
  expect(memoryPhone.current.closed).toBe(true)
  scope.stop()
})

test('a root page leaves the application on the second press within a second', () => {
  vi.useFakeTimers()
  document.__pageType = 'notcanback'
  memoryPhone.emit('backbutton')
  // The first press's timer fires at exactly 1000 ms and sets the counter back to 0. The second
  // press therefore counts as a first one, and the third one quits.
  vi.advanceTimersByTime(1000)
  memoryPhone.emit('backbutton')
  expect([memoryPhone.toasts, memoryPhone.quits]).toEqual([['再点击一次退出应用', '再点击一次退出应用'], 0])
  memoryPhone.emit('backbutton')
  expect([memoryPhone.quits, memoryPhone.current.closed]).toEqual([1, false])
  vi.useRealTimers()
})
