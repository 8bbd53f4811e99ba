import { beforeEach, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { EventUtil } from './events'
import { useTabMayLoad } from './online'

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
})

it.each([
  [true, true],
  [false, false],
])('offline, a tab that is visible (%s) when its page loads starts at once (%s)', (isInFront, begins) => {
  memoryPhone.current.visible = isInFront
  const scope = effectScope()
  const hasBegun = scope.run(useTabMayLoad)!
  expect(hasBegun.value).toBe(begins)
  memoryPhone.current.show()
  expect(hasBegun.value).toBe(true)
  scope.stop()
})
