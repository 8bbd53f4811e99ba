import { expect, it } from 'vitest'
import { describeDevice, isMobileDevice } from './device'

const SAFARI = 'AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Mobile/15E148 Safari/604.1'
const MAC =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Safari/605.1.15'

it.each([
  ['a phone', `Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) ${SAFARI}`, 5, ['iOS', '17.4', 'iPhone', true]],
  ['a tablet that calls itself a computer', MAC, 5, ['iOS', '17.4', 'iPad', true]],
  ['a computer', MAC, 0, ['Android', 'unknown', 'unknown', false]],
  [
    'another phone',
    'Mozilla/5.0 (Linux; Android 13; M2101K9C) Chrome/120.0 Mobile Safari/537.36',
    5,
    ['Android', '13', 'M2101K9C', true],
  ],
])('recognises %s', (_, agent, touches, expected) => {
  const { os, model } = describeDevice(agent, touches)
  expect([os.name, os.version, model, isMobileDevice(agent, touches)]).toEqual(expected)
})
