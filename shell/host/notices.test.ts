import { afterEach, expect, it, vi } from 'vitest'
import { findStartObstacle } from './notices'

afterEach(() => {
  vi.unstubAllGlobals()
})

const iPhone = (version: string) =>
  `Mozilla/5.0 (iPhone; CPU iPhone OS ${version} like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148`

it.each([
  ['15_8_3', true],
  ['16_3', true],
  ['16_4', false],
  ['26_1', false],
])('iOS %s is too old: %s', (version, isOld) => {
  vi.stubGlobal('isSecureContext', true)
  const storage = { getDirectory: () => undefined }
  vi.stubGlobal('navigator', { userAgent: iPhone(version), maxTouchPoints: 5, serviceWorker: {}, locks: {}, storage })
  expect(findStartObstacle()?.text.includes('请换用较新的手机') ?? false).toBe(isOld)
})
