import { expect, it } from 'vitest'
import { createApp } from 'vue'
import { routeLocationKey } from 'vue-router'
import { encodeURLParam, type QueryValue } from '@/utils/addresses'
import { useQuery } from './query'

/** Returns what a page reads with `useQuery` when it was opened with this record. */
function read(record: Record<string, QueryValue>) {
  const query = Object.fromEntries(new URLSearchParams(encodeURLParam(record)))
  return createApp({})
    .provide(routeLocationKey, { query } as never)
    .runWithContext(() => useQuery({ name: 'text', count: 'number', isNew: 'flag', rows: 'json' }))
}

it.each<[Record<string, QueryValue>, object]>([
  [
    { name: '1#楼 100%', count: 3, isNew: true, rows: '[1]' },
    { name: '1#楼 100%', count: 3, isNew: true, rows: [1] },
  ],
  [
    { name: null, count: null, isNew: null, rows: null },
    { name: '', count: NaN, isNew: false, rows: null },
  ],
  [
    { isNew: false, rows: '{' },
    { name: '', count: NaN, isNew: false, rows: null },
  ],
])('a page opened with %o reads %o', (record, expected) => {
  expect(read(record)).toEqual(expected)
})
