import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { http } from '@/app/request'
import { type CloudCameraRecord, directionAt, PTZ } from '@/services/cameras'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { usePtz } from './ptz'

const camera = { CameraID: 'C1', ConnectPort: '2' } as CloudCameraRecord
let sent: { direction: number }[]
let answer: () => Promise<void>

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  sent = []
  answer = () => Promise.resolve()
  http.defaults.adapter = async (config) => {
    sent.push((JSON.parse(config.data as string) as { PostContent: { direction: number } }).PostContent)
    await answer()
    return { data: { State: 1 }, status: 200, statusText: '', headers: {}, config }
  }
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  [0, PTZ.up],
  [22, PTZ.up],
  [45, PTZ.upRight],
  [67.5, PTZ.right],
  [90, PTZ.right],
  [135, PTZ.downRight],
  [180, PTZ.down],
  [225, PTZ.downLeft],
  [270, PTZ.left],
  [315, PTZ.upLeft],
  [337.5, PTZ.up],
  [359.9, PTZ.up],
])('an angle of %d° turns the camera where it points', (angle, direction) => {
  expect(directionAt(angle)).toBe(direction)
})

it.each([
  ['an answer', () => Promise.resolve()],
  ['a failure', () => Promise.reject(new Error('gone'))],
])('sends one command at a time, and the next two seconds after %s', async (_case, outcome) => {
  answer = () => new Promise((resolve) => setTimeout(resolve, 1000)).then(outcome)
  const { turn } = usePtz(() => camera)
  void turn(PTZ.left)
  await vi.advanceTimersByTimeAsync(2900)
  void turn(PTZ.up)
  await vi.advanceTimersByTimeAsync(200)
  void turn(PTZ.zoomIn)
  await vi.advanceTimersByTimeAsync(0)
  expect(sent).toEqual(
    [PTZ.left, PTZ.zoomIn].map((direction) => ({ deviceSerial: 'C1', channelNo: '2', speed: 1, direction })),
  )
})
