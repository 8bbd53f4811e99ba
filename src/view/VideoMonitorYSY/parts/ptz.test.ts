/*
 * Checks how joystick angles map to directions, and how commands to a camera are spaced. The HTTP
 * adapter is replaced, so commands pass through the real service function and are recorded as the
 * server would get them. Fake timers make the response time and the camera's rest exact.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { http } from '@/app/request'
import { type CloudCameraRecord, ptzDirectionOfAngle, PTZ_DIRECTION } from '@/services/cameras'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useCameraTurning } from './ptz'

const camera = { CameraID: 'C1', ConnectPort: '2' } as CloudCameraRecord
let requests: { direction: number }[]
let answer: () => Promise<void>

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  requests = []
  answer = () => Promise.resolve()
  http.defaults.adapter = async (config) => {
    // Records the command before waiting for the outcome, so a failing one counts as sent too.
    requests.push((JSON.parse(config.data as string) as { PostContent: { direction: number } }).PostContent)
    await answer()
    return { data: { State: 1 }, status: 200, statusText: '', headers: {}, config }
  }
})
afterEach(() => {
  vi.useRealTimers()
})

// Each direction covers 45°, centred on its own angle. A border belongs to the next direction:
// 67.5 is already right, and 337.5 is up again.
it.each([
  [0, PTZ_DIRECTION.up],
  [22, PTZ_DIRECTION.up],
  [45, PTZ_DIRECTION.upRight],
  [67.5, PTZ_DIRECTION.right],
  [90, PTZ_DIRECTION.right],
  [135, PTZ_DIRECTION.downRight],
  [180, PTZ_DIRECTION.down],
  [225, PTZ_DIRECTION.downLeft],
  [270, PTZ_DIRECTION.left],
  [315, PTZ_DIRECTION.upLeft],
  [337.5, PTZ_DIRECTION.up],
  [359.9, PTZ_DIRECTION.up],
])('a joystick angle of %d° turns the camera in direction %d', (angle, direction) => {
  expect(ptzDirectionOfAngle(angle)).toBe(direction)
})

it.each([
  ['a response', () => Promise.resolve()],
  ['a failure', () => Promise.reject(new Error('gone'))],
])('the camera gets one command at a time, and the next two seconds after %s', async (_case, outcome) => {
  answer = () => new Promise((resolve) => setTimeout(resolve, 1000)).then(outcome)
  // The first command is answered after 1000 ms, and the rest of 2000 ms ends at 3000. The command
  // at 2900 is dropped, not queued, and the one at 3100 is sent.
  const { turn } = useCameraTurning(() => camera)
  void turn(PTZ_DIRECTION.left)
  await vi.advanceTimersByTimeAsync(2900)
  void turn(PTZ_DIRECTION.up)
  await vi.advanceTimersByTimeAsync(200)
  void turn(PTZ_DIRECTION.zoomIn)
  // Moves no time, but lets pending promises run so that the last request reaches the adapter.
  await vi.advanceTimersByTimeAsync(0)
  expect(requests).toEqual(
    [PTZ_DIRECTION.left, PTZ_DIRECTION.zoomIn].map((direction) => ({
      deviceSerial: 'C1',
      channelNo: '2',
      speed: 1,
      direction,
    })),
  )
})
