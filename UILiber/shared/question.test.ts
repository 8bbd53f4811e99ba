import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone, type MemoryView } from '../../tests/support/memoryPhone'
import { showQuestionDialog, handleShellEvents } from './question'

let opener: MemoryView

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  opener = memoryPhone.current
  memoryPhone.current = memoryPhone.create({ id: 'question', address: '', extras: { callbackHandlerKey: 'key' } })
})
afterEach(() => {
  vi.useRealTimers()
})

const answers = () => opener.calls.map(([, , answer]) => answer)
const minutes = (count: number) => vi.advanceTimersByTime(count * 60_000)

it('a dialog is answered once, however often it is tapped while it closes', () => {
  const answer = showQuestionDialog(document.body)
  answer(0)
  answer(1)
  memoryPhone.emit('backbutton')
  expect(opener.calls).toEqual([['EventUtil.trigger', 'key', 0]])
  vi.advanceTimersByTime(300)
  expect(memoryPhone.current.closed).toBe(true)
})

it('an unanswered dialog closes ten minutes after the last touch', () => {
  showQuestionDialog(document.body)
  minutes(9)
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  minutes(9)
  expect(answers()).toEqual([])
  minutes(1)
  expect(answers()).toEqual([-1])
  expect(memoryPhone.current.closed).toBe(true)
})

it('a dialog that the shell removes is answered with -1', () => {
  handleShellEvents(showQuestionDialog(document.body))
  const { __shellEventHandler } = window as unknown as { __shellEventHandler(type: string): void }
  __shellEventHandler('PARENT_VIEW_CLOSED')
  expect(answers()).toEqual([])
  __shellEventHandler('DICTIONARY_REMOVE')
  expect(answers()).toEqual([-1])
})
