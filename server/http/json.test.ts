import { expect, it } from 'vitest'
import { encodeJsonInChunks } from './json'

const rows = Array.from({ length: 250 }, (_, id) => ({ id, name: '楼'.repeat(id), gone: undefined }))

it.each([
  ['a short response', { State: 1, PostContent: { name: '一号楼' } }],
  ['a long list', { State: 1, Msg: '', PostContent: rows, Callback: null }],
  ['a record of lists', { PostContent: { none: [], few: rows.slice(0, 2), many: rows, gone: undefined, last: 3 } }],
  ['a long list with undefined rows', rows.map(({ id }) => (id % 2 ? id : undefined))],
  ['a text that is longer than a chunk', { PostContent: [...rows, '房'.repeat(2_000_000), ...rows] }],
])('%s has the same bytes as JSON.stringify gives', (_, value) => {
  expect(Buffer.concat(encodeJsonInChunks(value)).toString()).toBe(JSON.stringify(value))
})
