/*
 * Tests that the store keeps, drops or undoes changes correctly across restarts, crashes and
 * failed transactions. Each test works on a temporary folder, and some edit the journal files
 * directly to imitate a process that died while writing. Opening a new store on the folder then
 * shows what is recovered.
 */
import { appendFileSync, mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { Store } from './store'
import { defineTable } from './table'

const parts = defineTable<{ id: string; name: string }>('part', 'id', 'server')
const counts = defineTable<{ id: string; count: number }>('count', 'id', 'server')

let folder: string
let store: Store

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'store-'))
  store = new Store(folder)
})

afterEach(() => {
  store.close()
  rmSync(folder, { recursive: true })
})

/**
 * Closing must come first, because close() deletes the lock file: in the other order it would
 * delete the one that the new store has just written.
 */
function restart() {
  store.close()
  store = new Store(folder)
}

const partsPath = () => join(folder, 'part.id.jsonl')

describe('a store with a folder', () => {
  it('keeps the newest state of each row over a restart, and skips a torn last line', () => {
    store.change(() => store.table(parts).put({ id: 'a', name: 'wall' }))
    store.change(() => store.table(parts).put({ id: 'b', name: 'door' }))
    store.change(() => store.table(parts).update('a', { name: 'beam' }))
    store.change(() => store.table(parts).remove('b'))
    // Has no line break at the end, which marks the line as incomplete, so it is dropped without
    // being parsed.
    appendFileSync(partsPath(), '[0,[1,0,{"id":"a","na')
    restart()
    expect(store.table(parts).all()).toEqual([{ id: 'a', name: 'beam' }])
    expect(store.table(parts).changedSince(0)).toContainEqual({ id: 'b', name: 'door', IsDeleted: true })

    // Works only because the restart rewrote the file without the torn rest. Otherwise this line
    // would be appended to it, and the next start would find a damaged line.
    store.change(() => store.table(parts).put({ id: 'c', name: 'roof' }))
    restart()
    expect(
      store
        .table(parts)
        .all()
        .map((row) => row.name),
    ).toEqual(['beam', 'roof'])
  })

  it('drops a change of two tables in both when the process died before the commit was noted', () => {
    const change = (count: number) =>
      store.change(() => {
        store.table(parts).put({ id: 'a', name: `wall ${count}` })
        store.table(counts).put({ id: 'a', count })
      })
    change(1)
    // Two tables in one change get a commit number, here 2. Cutting "commits" back to "1\n" makes
    // the next start skip the lines marked 2 in both journals.
    change(2)
    // As after a crash before the second commit was noted.
    truncateSync(join(folder, 'commits'), '1\n'.length)
    restart()
    expect(store.table(parts).get('a')?.name).toBe('wall 1')
    expect(store.table(counts).get('a')?.count).toBe(1)
  })

  it('refuses to start with a damaged journal, and names the damaged line', () => {
    store.change(() => store.table(parts).put({ id: 'a', name: 'wall' }))
    const good = readFileSync(partsPath(), 'utf8')
    // The line break makes this a complete line, so it counts as damaged and not as torn.
    writeFileSync(partsPath(), '[0,[1,\n' + good)
    expect(() => new Store(folder)).toThrow('line 1')
    writeFileSync(partsPath(), good)
  })
})

it('undoes everything that a failed change has written', () => {
  store.change(() => store.table(parts).put({ id: 'a', name: 'wall' }))
  expect(() =>
    store.change(() => {
      // Undoing takes two ways: row a gets its earlier state back, while row b, which had none, is
      // removed.
      store.table(parts).update('a', { name: 'door' })
      store.table(parts).put({ id: 'b', name: 'roof' })
      throw new Error('refused')
    }),
  ).toThrow('refused')
  expect(store.table(parts).all()).toEqual([{ id: 'a', name: 'wall' }])
})
