import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { watchNetworkState } from './events'
import { confirmLoadWithoutWifi, mayLoadUnrequestedData, setWifiOnly } from './wifiOnly'

const showDialog = vi.hoisted(() => vi.fn(() => Promise.resolve(0)))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog } }))

watchNetworkState()
beforeEach(() => memoryPhone.reset())

it.each([
  ['wifi', true, true, 0],
  ['cellular', false, true, 0],
  ['cellular', true, false, 1],
  ['unknown', true, false, 1],
  ['none', false, false, 0],
] as const)(
  'connection %s, Wi-Fi only %s: may load without asking %s, questions asked %i',
  async (connection, wifiOnly, alone, questions) => {
    showDialog.mockClear()
    memoryPhone.connection = connection
    setWifiOnly(wifiOnly)
    expect(mayLoadUnrequestedData()).toBe(alone)
    expect(await confirmLoadWithoutWifi()).toBe(questions === 0)
    expect(showDialog).toHaveBeenCalledTimes(questions)
  },
)
