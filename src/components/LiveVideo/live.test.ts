import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { EventUtil } from '@/app/events'
import { useLiveVideo } from './live'

const connectVideoStream = vi.hoisted(() => vi.fn(() => () => undefined))
vi.mock('./stream', () => ({ connectVideoStream, startPlayingVideo: () => undefined }))

beforeEach(() => {
  vi.useFakeTimers()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('reconnects a frozen camera, even after the clock was set back, but not while the page is hidden', async () => {
  const video = { currentTime: 0, paused: true, readyState: 4 } as HTMLVideoElement
  const scope = effectScope()
  scope.run(() => useLiveVideo(shallowRef(video), () => 'stream'))
  const connectionsWithinAMinute = async () => {
    connectVideoStream.mockClear()
    await vi.advanceTimersByTimeAsync(60_000)
    return connectVideoStream.mock.calls.length
  }
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await connectionsWithinAMinute()
  expect(await connectionsWithinAMinute()).toBe(0)
  hidden.mockReturnValue(false)
  vi.setSystemTime(Date.now() - 3_600_000)
  expect(await connectionsWithinAMinute()).toBeGreaterThan(0)
  scope.stop()
})
