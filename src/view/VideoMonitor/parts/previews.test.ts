/*
 * Checks the size of camera previews, and the queue that makes them, with a fake `grab` in place
 * of real streams. The fake counts the streams open at once, adds a camera while the first is
 * being read, and fails for the second.
 */
import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import type { StreamCameraRecord } from '@/services/cameras'
import { cameraPreviewSize, useCameraPreviews } from './previews'

const camera = (VideoMonitorID: string): StreamCameraRecord => ({
  VideoMonitorID,
  Construction: '',
  ConnectAddress: VideoMonitorID,
})

// The shorter side becomes 200. For 1920 × 1080 the scale is 200 / 1080, and 1920 times that is
// 355.6, cut to 355.
it.each([
  [1920, 1080, 355, 200],
  [1080, 1920, 200, 355],
])('the preview of a %d × %d video measures %d × %d', (w, h, width, height) => {
  expect(cameraPreviewSize({ videoWidth: w, videoHeight: h })).toEqual({ width, height })
})

it('previews are taken from one stream at a time, and continue after a failure', async () => {
  let open = 0
  const grabbed: string[] = []
  const { previews, add } = effectScope().run(() =>
    useCameraPreviews(async (address) => {
      // If two streams overlapped, this would throw. The queue turns that into an empty preview,
      // so the comparison at the end would fail.
      expect(++open).toBe(1)
      grabbed.push(address)
      // The next page of cameras arrives meanwhile.
      if (address === 'a') add([camera('c')])
      await new Promise((resolve) => setTimeout(resolve))
      open--
      if (address === 'b') throw new Error('silent')
      return `picture of ${address}`
    }),
  )!
  add([camera('a'), camera('b')])
  await expect
    .poll(() => [...previews])
    .toEqual([
      ['a', 'picture of a'],
      ['b', ''],
      ['c', 'picture of c'],
    ])
  expect(grabbed).toEqual(['a', 'b', 'c'])
})
