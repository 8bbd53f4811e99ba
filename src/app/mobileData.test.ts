import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ConnectionType } from '@shell'
import { memoryPhone } from '../../tests/support/memoryPhone'

const showDialog = vi.hoisted(() => vi.fn<() => Promise<number>>())
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog } }))

const LATER = 31 * 60_000

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetModules()
  memoryPhone.reset()
  showDialog.mockReset().mockResolvedValue(0)
})
afterEach(() => {
  vi.useRealTimers()
})

it.each<[ConnectionType, string, number, () => void, number]>([
  ['unknown', 'at once', 0, () => undefined, 1],
  ['unknown', 'about something else', 0, () => undefined, 2],
  ['unknown', 'after a refusal', 1, () => undefined, 2],
  ['unknown', 'on another network', 0, () => memoryPhone.emit('netchange'), 2],
  ['unknown', 'much later', 0, () => vi.advanceTimersByTime(LATER), 2],
  ['cellular', 'at once', 0, () => undefined, 2],
])(
  'asks about mobile data again unless the user has agreed on an unknown connection: type %s, %s',
  async (connection, when, first, between, questions) => {
    const { askAboutMobileData } = await import('./mobileData')
    memoryPhone.connection = connection
    showDialog.mockResolvedValueOnce(first)
    expect(await askAboutMobileData('upload?', ['yes', 'no'], 0)).toBe(first)
    between()
    expect(await askAboutMobileData(when === 'about something else' ? 'download?' : 'upload?', ['yes', 'no'], 0)).toBe(
      0,
    )
    expect(showDialog).toHaveBeenCalledTimes(questions)
  },
)
