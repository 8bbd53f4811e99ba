import { effectScope, ref } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { setWifiOnly } from '@/app/wifiOnly'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useQuickSync } from './quickSync'

const { desktopSyncHandler, readUnfinishedSyncSteps } = vi.hoisted(() => ({
  desktopSyncHandler: vi.fn(),
  readUnfinishedSyncSteps: vi.fn(),
}))
vi.mock('@/services/quickSync', () => ({ desktopSyncHandler }))
vi.mock('@/sync/unfinished', () => ({ readUnfinishedSyncSteps }))
vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))

const area = { autoPullDownRefresh: vi.fn(), finishPullDown: vi.fn() }
const online = ref(true)

function quickSync() {
  return effectScope().run(() => useQuickSync(online, ref(area), () => undefined))!
}

beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  online.value = true
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  desktopSyncHandler.mockResolvedValue(undefined)
  readUnfinishedSyncSteps.mockResolvedValue([])
})

it.each([
  ['all have arrived', () => undefined, true, []],
  ['a step is missing', () => readUnfinishedSyncSteps.mockResolvedValue([{ name: '同步楼层' }]), false, []],
  ['the synchronisation fails', () => desktopSyncHandler.mockRejectedValue(new Error()), false, ['同步发生异常']],
  [
    'there is no network',
    () => {
      online.value = false
    },
    false,
    ['当前无可用网络'],
  ],
])('pulling down ends as complete only if all data have arrived: %s', async (_case, prepare, isComplete, toasts) => {
  prepare()
  await quickSync().start()
  expect(area.finishPullDown.mock.calls).toEqual([[isComplete]])
  expect(memoryPhone.toasts).toEqual(toasts)
})

it('pulling the page down during a synchronisation starts no second one', async () => {
  const { start, syncing } = quickSync()
  area.autoPullDownRefresh.mockImplementationOnce(() => void start())
  await Promise.all([start(), start()])
  expect(desktopSyncHandler).toHaveBeenCalledOnce()
  expect(area.finishPullDown).toHaveBeenCalledOnce()
  expect(syncing.value).toBe(false)
})

it.each([
  ['the setting "Wi-Fi only" has held back', EventUtil.NETWORK.CELLULAR, 1],
  ['a missing network has prevented', EventUtil.NETWORK.OFFLINE, 0],
])('an automatic synchronisation that %s (%s) runs %i times on the next Wi-Fi', async (_, network, runs) => {
  vi.useFakeTimers()
  setWifiOnly(true)
  EventUtil.NETWORK.NOW = network
  online.value = network !== EventUtil.NETWORK.OFFLINE
  quickSync().startSoon()
  await vi.runAllTimersAsync()
  expect(desktopSyncHandler).not.toHaveBeenCalled()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  online.value = true
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(desktopSyncHandler).toHaveBeenCalledTimes(runs)
})

it.each([
  [1, 'Wi-Fi', EventUtil.NETWORK.WIFI],
  [0, 'mobile data, if the user allows only Wi-Fi', EventUtil.NETWORK.CELLULAR],
])('a project chosen without a network is synchronised %i times when the phone is back on %s', async (runs, _, now) => {
  vi.useFakeTimers()
  setWifiOnly(true)
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
  online.value = false
  quickSync().follow()
  await vi.runAllTimersAsync()
  expect(desktopSyncHandler).not.toHaveBeenCalled()
  EventUtil.NETWORK.NOW = now
  online.value = true
  EventUtil.trigger(EventUtil.ENUMS.NET_CHANGE)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(desktopSyncHandler).toHaveBeenCalledTimes(runs)
})

it('after a change of project no synchronisation is owed if the user has started one himself', async () => {
  vi.useFakeTimers()
  const { start, follow, owed } = quickSync()
  desktopSyncHandler.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 5000)))
  follow()
  void start()
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(owed.value).toBe(false)
})
