import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { watchNetworkState, EventUtil } from './events'

const heard: unknown[] = []
const hear = (name: string) => () => {
  heard.push(name)
}

beforeEach(() => {
  heard.length = 0
  EventUtil.off('e')
})

describe('a trigger', () => {
  it('calls listeners in order, then the default handler', () => {
    EventUtil.on('e', hear('second'))
    EventUtil.on('e', hear('third'))
    EventUtil.on('e', hear('first'), true)
    EventUtil.setDefaultHandler('e', hear('default'))
    EventUtil.trigger('e')
    expect(heard).toEqual(['first', 'second', 'third', 'default'])
  })

  it.each([
    ['stopPropagation', ['stopper', 'default']],
    ['preventDefault', ['stopper', 'next']],
  ] as const)('obeys %s', (method, expected) => {
    EventUtil.on('e', (event) => {
      heard.push('stopper')
      event[method]()
    })
    EventUtil.on('e', hear('next'))
    EventUtil.setDefaultHandler('e', hear('default'))
    EventUtil.trigger('e')
    expect(heard).toEqual(expected)
  })

  it.each([
    [0, 0],
    ['', ''],
    [false, false],
    [undefined, {}],
    [null, {}],
  ])('passes the data %j on as %j', (data, received) => {
    EventUtil.on('e', (_, copy) => {
      heard.push(copy)
    })
    EventUtil.trigger('e', data)
    expect(heard).toEqual([received])
  })

  it('gives each listener a copy of its own', () => {
    EventUtil.on('e', (_, data: { n: number }) => {
      data.n = 2
    })
    EventUtil.on('e', (_, data: { n: number }) => {
      heard.push(data.n)
    })
    EventUtil.trigger('e', { n: 1 })
    expect(heard).toEqual([1])
  })

  it('calls all listeners, even if one of them removes them', () => {
    EventUtil.on('e', () => {
      EventUtil.off('e')
    })
    EventUtil.on('e', hear('last'))
    EventUtil.trigger('e')
    EventUtil.trigger('e')
    expect(heard).toEqual(['last'])
  })
})

it('the number 4 and the text "4" name the same event', () => {
  EventUtil.on(EventUtil.ENUMS.REFRESH_LIST, hear('refresh'))
  EventUtil.trigger('4')
  expect(heard).toEqual(['refresh'])
})

it('off() removes one listener at a time', () => {
  const twice = hear('twice')
  EventUtil.on('e', twice)
  EventUtil.on('e', twice)
  expect([EventUtil.off('e', twice), EventUtil.off('e', hear('other')), EventUtil.off('unknown')]).toEqual([
    true,
    false,
    false,
  ])
  EventUtil.trigger('e')
  expect(heard).toEqual(['twice'])
})

it('an event arrives from another web view, and a broadcast reaches the other web views', () => {
  const [own] = memoryPhone.views
  const other = memoryPhone.create({ id: 'other', address: '_www/application/index.html#/other' })
  const data = { name: `'); alert("1` }
  EventUtil.on('e', (_, received) => {
    heard.push(received)
  })
  own!.call('EventUtil.trigger', 'e', data)
  expect(heard).toEqual([data])

  EventUtil.trigger('never registered', data, true)
  expect(other.calls).toEqual([])
  EventUtil.trigger('e', data, true)
  expect(other.calls).toEqual([['EventUtil.trigger', 'e', data]])
})

it('NETWORK.NOW follows the connection, and each change raises NET_CHANGE', () => {
  vi.useFakeTimers()
  const { NETWORK, ENUMS } = EventUtil
  expect(NETWORK.NOW).toBe(NETWORK.OFFLINE)
  watchNetworkState()
  EventUtil.on(ENUMS.NET_CHANGE, hear('change'))
  for (const [type, state] of [
    ['none', '0'],
    ['wifi', '1'],
    ['ethernet', '1'],
    ['unknown', '2'],
  ] as const) {
    memoryPhone.connection = type
    expect(NETWORK.NOW).toBe(state)
    vi.runAllTimers()
  }
  expect(heard).toHaveLength(3)
  memoryPhone.emit('netchange')
  expect(heard).toHaveLength(4)
  vi.useRealTimers()
})
