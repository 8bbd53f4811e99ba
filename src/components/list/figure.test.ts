import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { useLoadedFigure } from './figure'

it('a figure is 0 until the first response, and undefined after a failure', () => {
  const loader = reactive({ data: undefined as { late: number } | undefined, failure: '' })
  const figure = useLoadedFigure(loader)
  const late = () => figure((data) => data.late)
  expect(late()).toBe(0)
  loader.failure = '获取数据失败'
  expect(late()).toBeUndefined()
  // A retry clears the failure.
  loader.failure = ''
  expect(late()).toBeUndefined()
  loader.data = { late: 4 }
  expect(late()).toBe(4)
  loader.failure = '获取数据失败'
  expect(late()).toBe(4)
})
