import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useRecordDetail } from './detail'
import { blockActionsAfterFailedReload } from './onceLoaded'

const query = vi.hoisted(() => ({ call: 'changed', parent: 'list' }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const settle = () => new Promise((resolve) => setTimeout(resolve))
let scope = effectScope()

beforeEach(() => {
  memoryPhone.reset()
  scope = effectScope()
  query.parent = 'list'
})
afterEach(() => scope.stop())

it('the opener is told of a change once, when the page closes, and never receives the old record', async () => {
  const opener = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/list' })
  let load = () => Promise.resolve({ Status: 1 })
  const recordKey = { id: 7 }
  scope.run(() =>
    useRecordDetail({ load: () => load(), reloadOn: ['step'], dataForOpener: (problem) => problem, recordKey }),
  )
  await settle()
  const leave = () => {
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    return opener.calls.splice(0)
  }
  expect(leave()).toEqual([])

  load = () => Promise.resolve({ Status: 2 })
  EventUtil.trigger('step')
  await settle()
  expect(opener.calls).toEqual([])
  expect(leave()).toEqual([['EventUtil.trigger', 'changed', { Status: 2 }]])

  const withoutRecord = [['EventUtil.trigger', 'changed', recordKey]]
  load = () => Promise.reject(new Error('cut'))
  EventUtil.trigger('step')
  expect(leave()).toEqual(withoutRecord)
  await settle()
  expect(leave()).toEqual(withoutRecord)
})

it('without an opener all other pages hear of a change, but not of a visit, and pages with the same record load it again', async () => {
  query.parent = ''
  const below = memoryPhone.create({ id: 'below', address: '_www/application/index.html#/list' })
  const load = vi.fn().mockResolvedValue({})
  const detail = scope.run(() => useRecordDetail({ id: 'leak', load }))!
  await settle()
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(below.calls).toEqual([])
  detail.noteChange()
  await settle()
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  const change = ['EventUtil.trigger', 'record_change', { id: 'leak' }]
  expect([below.calls, memoryPhone.current.calls]).toEqual([[change], []])

  const loadsAfterChangeOf = async (id: string) => {
    load.mockClear()
    EventUtil.trigger('record_change', { id })
    await settle()
    return load.mock.calls.length
  }
  expect([await loadsAfterChangeOf('crack'), await loadsAfterChangeOf('leak')]).toEqual([0, 1])
})

it('after a failed reload an action loads the record instead of starting the next step', () => {
  const [retry, run] = [vi.fn(), vi.fn()]
  const tap = (failure: string) =>
    blockActionsAfterFailedReload({ failure, retry } as never, [{ text: '完成整改', run }])[0]!.run()
  tap('获取数据失败')
  expect([retry.mock.calls.length, run.mock.calls.length]).toEqual([1, 0])
  tap('')
  expect([retry.mock.calls.length, run.mock.calls.length]).toEqual([1, 1])
})
