import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { beforeEach, describe, expect, it } from 'vitest'
import { memoryDatabase, type MemoryDatabase } from '../../../tests/support/memoryDatabase'
import type { Database, SqlValue } from '../../types'
import { DatabaseConnection } from './connection'
import { SessionQueue } from './sessions'

const insert = (value: SqlValue) => ({ sql: 'INSERT INTO t (a) VALUES (?)', values: [value] })
const stored = async (database: Database) =>
  (await database.run([{ sql: 'SELECT a FROM t ORDER BY rowid' }]))[0]!.rows.map((row) => row.a)

let database: MemoryDatabase

beforeEach(async () => {
  database = await memoryDatabase()
  await database.run([{ sql: 'CREATE TABLE t (a NONE)' }])
})

describe('values', () => {
  it.each<[string, SqlValue, SqlValue]>([
    ['null', null, null],
    ['a number', 1.5, 1.5],
    ['a number beyond 32 bits', -8_600_000_000, -8_600_000_000],
    ['text of several scripts', '混凝土 C30 – Ø 12 \u{1F3D7}', '混凝土 C30 – Ø 12 \u{1F3D7}'],
    ['text without signs beyond the first plane', '3号楼 – Ø 12', '3号楼 – Ø 12'],
    ['text with half a sign', '楼\ud83c', '楼\ufffd'],
    ['text with a zero character', 'a\0b', 'a\0b'],
    ['long text', 'ä'.repeat(100_000), 'ä'.repeat(100_000)],
    ['a whole number that JavaScript would round', '6222020200112233445', '6222020200112233445'],
    ['bytes', new Uint8Array([0, 255, 7]), new Uint8Array([0, 255, 7])],
    ['no bytes', new Uint8Array(), new Uint8Array()],
  ])('are read as they were stored: %s', async (_, value, expected) => {
    await database.run([insert(value)])
    expect(await stored(database)).toEqual([expected])
  })

  it('of a new column are in the result of a statement that was used before', async () => {
    const select = { sql: 'SELECT * FROM t' }
    await database.run([insert(1), select])
    const [, result] = await database.run([{ sql: 'ALTER TABLE t ADD b NONE' }, select])
    expect(result!.rows).toEqual([{ a: 1, b: null }])
  })
})

describe('a run', () => {
  it('keeps all of its statements, or none if one fails', async () => {
    const failing = database.run([insert(1), { sql: 'INSERT INTO missing VALUES (1)' }])
    await expect(failing).rejects.toMatchObject({ message: 'no such table: missing', code: 1 })
    expect(await stored(database)).toEqual([])
  })

  it('goes on after a refused statement when told to, and reports its error', async () => {
    const results = await database.run([insert(1), { sql: 'nonsense' }, insert(3)], { continueOnError: true })
    expect(results.map(({ changes }) => changes)).toEqual([1, 0, 1])
    expect(results[1]!.error!.message).toContain('syntax error')
    expect(await stored(database)).toEqual([1, 3])
  })

  it('refuses a statement whose values do not fit its placeholders', async () => {
    await expect(database.run([{ sql: 'INSERT INTO t (a) VALUES (?)', values: [] }])).rejects.toThrow('placeholders')
  })

  it('stores nothing when the disk is full, even when told to go on after errors', async () => {
    await database.run([{ sql: 'PRAGMA max_page_count = 3' }])
    const big = Array.from({ length: 40 }, () => insert('x'.repeat(1000)))
    await expect(database.run([insert(1), ...big], { continueOnError: true })).rejects.toThrow('手机存储空间不足')
    expect(await stored(database)).toEqual([])
  })
})

describe('a transaction', () => {
  it('makes the statements of another session wait until it has ended', async () => {
    const other = database.connect()
    const transaction = database.transaction()
    await transaction.run([insert('first')])
    const meanwhile = other.run([insert('other')])
    const seen = stored(other)
    await transaction.run([insert('second')])
    await Promise.all([transaction.committed, meanwhile])
    expect(await seen).toEqual(['first', 'second', 'other'])
  })

  it('stays open until the caller has handled a result, however many promises that takes', async () => {
    const transaction = database.transaction()
    await transaction.run([insert(1)])
    for (let step = 0; step < 100; step++) await Promise.resolve()
    await transaction.run([insert(2)])
    await transaction.committed
    await expect(transaction.run([insert(3)])).rejects.toThrow('The transaction has ended')
    expect(await stored(database)).toEqual([1, 2])
  })

  it('undoes only the refused run, and goes on', async () => {
    const transaction = database.transaction()
    await transaction.run([insert(1)])
    await expect(transaction.run([insert(2), { sql: 'DELETE FROM missing' }])).rejects.toThrow('no such table: missing')
    await transaction.run([insert(3)])
    await transaction.committed
    expect(await stored(database)).toEqual([1, 3])
  })

  it('stores nothing after a rollback', async () => {
    const transaction = database.transaction()
    await transaction.run([insert(1)])
    await transaction.rollback()
    await expect(transaction.committed).rejects.toThrow('undone')
    expect(await stored(database)).toEqual([])
  })

  it('is undone as a whole, with an error, when the disk is full', async () => {
    await database.run([{ sql: 'PRAGMA max_page_count = 3' }])
    const transaction = database.transaction()
    const outcome = expect(transaction.committed).rejects.toThrow('手机存储空间不足')
    await transaction.run([insert(1)])
    await expect(transaction.run([insert('x'.repeat(100_000))])).rejects.toThrow('手机存储空间不足')
    await expect(transaction.run([insert(2)])).rejects.toThrow('手机存储空间不足')
    await outcome
    expect(await stored(database)).toEqual([])
  })

  it('of a session that closes in the middle is undone, and blocks no other session', async () => {
    const closing = database.connect()
    const transaction = closing.transaction()
    const queued = closing.transaction()
    await transaction.run([insert('half')])
    void queued.run([insert('never begun')])
    void closing.run([insert('complete')])
    closing.close()
    await database.run([insert('next')])
    expect(await stored(database)).toEqual(['complete', 'next'])
  })
  it('goes on when another session closes, and then lets the next one begin', async () => {
    const sqlite = await sqlite3InitModule()
    const queue = new SessionQueue(new DatabaseConnection(sqlite, new sqlite.oo1.DB(':memory:')))
    const [holder, next, closing] = [queue.connect(), queue.connect(), queue.connect()]
    await holder.handle({ id: 1, transaction: 1, statements: [{ sql: 'CREATE TABLE t (a NONE)' }, insert('held')] })
    const saving = next.handle({ id: 1, transaction: 1, statements: [insert('next')] })
    closing.close()
    await holder.handle({ id: 2, transaction: 1, end: 'commit' })
    await saving
    await next.handle({ id: 2, transaction: 1, end: 'commit' })
    const [found] = await holder.handle({ id: 3, statements: [{ sql: 'SELECT a FROM t' }] })
    expect(found!.rows).toEqual([{ a: 'held' }, { a: 'next' }])
  })
})
