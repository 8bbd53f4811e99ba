/*
 * Tests `DBUtils` against a real SQL database in memory, from the storage of single values up to
 * `tableHandle` and `saveRecords`. Each test starts with a new, empty database, which is put into
 * `shell` before `openDatabase` picks it up. Most tests write through one operation and read back
 * through `sql.select`, so they cover the conversion of values in both directions. Failures are
 * checked twice: by the error, and by the rows that must still be there afterwards.
 */
import { shell } from '@shell'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDatabase, type MemoryDatabase } from '../../tests/support/memoryDatabase'
import { DBUtils } from '.'

const { sql } = DBUtils

let database: MemoryDatabase

beforeEach(async () => {
  database = await memoryDatabase()
  Object.assign(shell, { database })
  await DBUtils.openDatabase('zelmora', '')
})

/**
 * The ids count from 0: `rows(2)` gives the ids 0 and 1.
 */
const rows = (count: number, more: object = {}) => Array.from({ length: count }, (_, id) => ({ id, ...more }))
const ids = async (table: string) => (await sql.select<{ id: number }>(table)).map(({ id }) => id)

it('a query before openDatabase throws an error that says so', async () => {
  // The connection is kept in a variable of its module. A newly loaded module starts without one,
  // although `beforeEach` has opened the database for the others.
  vi.resetModules()
  const { DBUtils: unopened } = await import('.')
  await expect(unopened.sql.select('t')).rejects.toThrow(
    "database connection object is null,please execute function 'openDatabase'",
  )
})

describe('values', () => {
  it.each<[unknown, string | number]>([
    [{ a: [1, null] }, 'object:[{"a":[1,null]}]'],
    [['x'], 'object:[["x"]]'],
    [null, 'object:[null]'],
    [true, 'boolean:[1]'],
    [false, 'boolean:[0]'],
    ['A:1', 'A:1'],
    [7, 7],
  ])('%j is stored as %j and read back unchanged', async (value, stored) => {
    await sql.create('t', ['a'], { a: value })
    // `execute` returns rows as they are stored, while `select` in the next check converts them
    // back.
    expect((await sql.execute('SELECT a FROM t')).rows).toEqual([{ a: stored }])
    expect(await sql.select('t')).toEqual([{ a: value }])
  })

  // Texts that could be mistaken for something else: numbers that would lose zeros, signs, spaces
  // or digits if converted, and texts that look like the stored form of a boolean or an object.
  it.each([
    '301',
    '-7.5',
    '0012',
    '1.10',
    '12e45678',
    '+5',
    ' 7',
    '7\n',
    '.5',
    '5.',
    '-0',
    '6222020200112233445',
    '0.30000000000000004',
    'boolean:[0]',
    'object:[1]',
    '\u0010',
    '0x1F',
    'Infinity',
    '',
  ])('the text %j is read back unchanged, and found by a condition and by a search', async (text) => {
    await sql.create('t', ['a'], [{ a: text }, { a: 'other' }])
    expect(await sql.select('t', { a: text })).toEqual([{ a: text }])
    expect(await sql.select('t', { a: [text, 'third'] })).toEqual([{ a: text }])
    // A search may find further rows, so the check asks just that the row is among them.
    expect(await sql.like('t', { a: text })).toContainEqual({ a: text })
  })

  // Tries each combination of these eight signs with one to four places: 8 + 64 + 512 + 4096 =
  // 4680 texts.
  it('no text that looks like a number is changed', async () => {
    const signs = ['0', '1', '.', 'e', '-', '+', ' ', '\0']
    let texts = ['']
    const all: { a: string }[] = []
    for (let length = 1; length <= 4; length++) {
      texts = texts.flatMap((text) => signs.map((sign) => text + sign))
      all.push(...texts.map((a) => ({ a })))
    }
    await sql.create('t', ['a'], all)
    expect((await sql.select('t')).map(({ a }) => a)).toEqual(all.map(({ a }) => a))
  })

  // Compared as numbers, both texts would be 0, and the condition would find two rows.
  it('different hashes that both look like the number 0 stay different', async () => {
    await sql.create('t', ['a'], [{ a: '0e123456' }, { a: '0e654321' }])
    expect(await sql.select('t', { a: '0e123456' })).toEqual([{ a: '0e123456' }])
  })

  // The number 301 and the text '301' match each other, and each keeps its own type when read.
  // '0301' has the same numeric value but isn't found.
  it('a condition finds a number and its text alike', async () => {
    await sql.create('t', ['a'], [{ a: '301' }, { a: 301 }, { a: '0301' }])
    const found = [{ a: '301' }, { a: 301 }]
    for (const a of ['301', 301, ['301'], [301, 'x']]) expect(await sql.select('t', { a })).toEqual(found)
  })

  // The text has the prefix of an object, but what follows isn't valid JSON. One such value must
  // not make the reading of a whole table fail.
  it('a damaged record is read as its text', () => {
    expect(DBUtils.databaseDataToJSData('object:[{]')).toBe('object:[{]')
  })
})

describe('conditions', () => {
  // The numbers 2 to 40,001. The test adds '1' at the end, so row 1 is found just if the end of
  // the list counts too.
  const long = Array.from({ length: 40_000 }, (_, index) => index + 2)

  // Each case gives a name, a condition and the ids that it must find. In the case of null, rows 1
  // and 3 have no `note` at all, so their column is empty in the database; row 2 holds the stored
  // form of null, and is the one found.
  it.each<[string, object, number[]]>([
    ['digits match the number', { id: '2' }, [2]],
    ['digits in a list match the number', { id: ['2', 3] }, [2, 3]],
    ['a very long list', { id: [...long, '1'] }, [1, 2, 3]],
    ['a boolean', { done: false }, [1, 3]],
    ['null is only what was stored as null', { note: null }, [2]],
    ['all fields must match', { id: [1, 2], done: false }, [1]],
  ])('%s', async (_, condition, expected) => {
    const stored = [
      { id: 1, done: false },
      { id: 2, done: true, note: null },
      { id: 3, done: false },
    ]
    await sql.create('t', ['id', 'done', 'note'], stored)
    expect((await sql.select<{ id: number }>('t', condition)).map(({ id }) => id)).toEqual(expected)
  })

  // An empty condition, an empty list and a field name that contains SQL must each be refused.
  // Otherwise a mistake in a condition could empty the table.
  it.each([{}, { id: [] }, { 'id = id OR id': 1 }])(
    'deleting with the condition %j fails and deletes nothing',
    async (condition) => {
      await sql.create('t', ['id'], rows(2))
      await expect(sql.delete('t', condition)).rejects.toThrow()
      expect(await ids('t')).toEqual([0, 1])
    },
  )

  it("a table that was never written reads as empty, but can't be deleted from", async () => {
    expect(await sql.select('never')).toEqual([])
    await expect(sql.delete('never')).rejects.toThrow('no such table: never')
  })
})

// The second row fails in the database because the table lacks its column, and the third has no
// fields from which a valid statement could be made. The rows before and after them are stored,
// and `success` holds the given objects themselves.
it('insert goes on after a refused row, and reports it', async () => {
  await sql.create('t', ['id'])
  const given = [{ id: 1 }, { id: 2, other: 1 }, {}, { id: 4 }]
  const { result } = await sql.insert<object>('t', given)
  expect(result.success).toEqual([given[0], given[3]])
  expect(result.errors.map(({ message }) => message)).toEqual([
    'table t has no column named other',
    expect.stringContaining('syntax error'),
  ])
  expect(await ids('t')).toEqual([1, 4])
})

it.each([
  ['fails when its statement takes too long', 0, Infinity, ''],
  ['waits for its turn without a time limit', 60_000, 0, 'done'],
])('create %s', async (_, turn, work, expected) => {
  vi.useFakeTimers()
  // Stands in for a transaction. `create` first runs an empty list to wait for its turn, which
  // takes `turn` ms; the list with the statement takes `work` ms. With `Infinity` the promise
  // stays open.
  const run = ({ length }: readonly object[]) =>
    new Promise((resolve) => {
      const time = length ? work : turn
      if (time < Infinity) setTimeout(() => resolve([{ rows: [], changes: 0 }]), time)
    })
  const outcome = sql.create('t', ['id'], null, { run } as never).then(
    () => 'done',
    ({ message }: Error) => message,
  )
  // The first case reaches the limit of 5000 ms after its turn and fails with an empty message.
  // The second waits 60,000 ms for its turn, far beyond the limit, and still succeeds.
  await vi.advanceTimersByTimeAsync(turn + 5000)
  vi.useRealTimers()
  expect(await outcome).toBe(expected)
})

describe('tableHandle', () => {
  it('fails with a single error when the disk is full', async () => {
    await DBUtils.tableHandle([{ id: 1, text: 'old' }], 't', 'id')
    // Keeps the database from growing beyond four pages, so that the long text below doesn't fit.
    await sql.execute('PRAGMA max_page_count = 4')
    // A second, unhandled rejection would make the test run fail.
    await expect(DBUtils.tableHandle([{ id: 1, text: 'x'.repeat(100_000) }], 't', 'id')).rejects.toThrow(
      '手机存储空间不足',
    )
    // The old row is back, although a row of the same key was to replace it: removal and insertion
    // take effect together or not at all.
    expect(await sql.select('t')).toEqual([{ id: 1, text: 'old' }])
  })

  // Two of the 2000 rows are replaced, so the count stays the same. The text '7' replaces the row
  // with the number 7.
  it('replaces rows of the same keys and keeps the others', async () => {
    await DBUtils.tableHandle(rows(2000, { state: 'old' }), 't', 'id')
    await DBUtils.tableHandle(
      [
        { id: 1500, state: 'new' },
        { id: '7', state: 'new' },
      ],
      't',
      'id',
    )
    expect(await ids('t')).toHaveLength(2000)
    expect(await sql.select('t', { state: 'new' })).toEqual([
      { id: 1500, state: 'new' },
      { id: '7', state: 'new' },
    ])
  })

  it('removes deleted and closed rows from list and table, and stores the row with the most fields of each key', async () => {
    await DBUtils.tableHandle(rows(5), 't', 'id')
    const closed = { id: 2, IsClosed: true }
    const notDeleted = { id: 4, IsDeleted: 'false' }
    // Without the last argument a closed row is kept, and the text 'false' doesn't count as
    // deleted. Of the two rows with id 3, the one with three fields wins.
    const list = [{ id: 1, IsDeleted: true }, closed, { id: 3 }, { id: 3, name: 'B', size: 2 }, notDeleted]
    const stored = await DBUtils.tableHandle<object>(list, 't', 'id', true)
    expect(stored).toEqual([{ id: 3, name: 'B', size: 2 }, closed, notDeleted])
    // The given list itself is changed: the deleted row is gone, and the shorter duplicate comes
    // after the stored rows.
    expect(list).toEqual([{ id: 3, name: 'B', size: 2 }, closed, notDeleted, { id: 3 }])
    expect((await ids('t')).sort()).toEqual([0, 2, 3, 4])
    // With the fifth argument the closed row is removed too, from the result and from the table.
    expect(await DBUtils.tableHandle([{ id: 2, IsClosed: true }], 't', 'id', false, true)).toEqual([])
    expect((await ids('t')).sort()).toEqual([0, 3, 4])
  })

  it.each([
    [1, 0],
    ['1', '0'],
    ['true', 'false'],
  ])('treats the flag %j as true, and %j as false', async (yes, no) => {
    const list = [
      { id: 1, IsClosed: yes },
      { id: 2, IsDeleted: yes },
      { id: 3, IsClosed: no, IsDeleted: no },
    ]
    expect(await DBUtils.tableHandle<object>(list, 't', 'id', true, true)).toEqual([
      { id: 3, IsClosed: no, IsDeleted: no },
    ])
  })

  // Ids run from 0 to 39,999, and the rows 0 to 39,998 are marked as deleted, so a single row
  // stays.
  it('drops more rows than one statement can name', async () => {
    await DBUtils.tableHandle(rows(40_000), 't', 'id')
    await DBUtils.tableHandle(rows(39_999, { IsDeleted: true }), 't', 'id', true)
    expect(await ids('t')).toEqual([39_999])
  })

  // The last argument keeps all 1500 rows of key 1, while the earlier row of that key goes. If the
  // key were deleted again before a later batch, the rows of the batch before it would be lost.
  it('keeps duplicates when asked, also those of different batches', async () => {
    const companies = rows(1500).map(({ id }) => ({ id: 1, company: id }))
    await DBUtils.tableHandle([{ id: 1, company: -1 }], 't', 'id')
    await DBUtils.tableHandle(companies, 't', 'id', false, false, true)
    expect(await sql.select('t')).toEqual(companies)
  })

  it('stores rows without the fields that can not be columns', async () => {
    // Three times as many fields as `MAX_COLUMNS` allows. By the votes of `columnsForRows`, each
    // of them gets 1/3002 from its row, whereas `note` gets 1/2 from each of three short rows as
    // well, and so keeps its column.
    const many = Object.fromEntries(Array.from({ length: 3000 }, (_, index) => [`field${index}`, index]))
    const named = { id: 1, 'bad name': 1, 'id" NONE); DROP TABLE t; --': 1, ['x'.repeat(200)]: 1, text: 'a' }
    // The first round starts without a table, the second meets the table and columns that the
    // first one left.
    for (let time = 0; time < 2; time++) {
      const stored = [
        named,
        { id: 2, ...many, note: 'b' },
        ...rows(3, { note: 'c' }).map((row) => ({ ...row, id: row.id + 3 })),
      ]
      await DBUtils.tableHandle<object>(stored, 't', 'id')
      expect(await sql.select('t', { id: 1 })).toEqual([expect.objectContaining({ text: 'a' })])
      expect((await sql.select<{ note: string }>('t', { id: [2, 3, 4, 5] })).map(({ note }) => note)).toEqual([
        'b',
        'c',
        'c',
        'c',
      ])
    }
    await DBUtils.saveRecords('t', 'id', { id: 9, ...many, 'bad name': 1, note: 'd' })
    expect(await sql.select('t', { id: 9 })).toEqual([expect.objectContaining({ note: 'd' })])
  })

  // In `forged`, the later of two spellings stays, so its key is 2 and its creater '乙'. The column
  // is called `Name` because two rows spell it so and one writes `name`.
  it('finds the key and the columns of a row despite names in another letter case', async () => {
    const forged = { id: 1, creater: '甲', Creater: '乙', name: '', more: 1, ID: 2 }
    await DBUtils.tableHandle<object>([forged, { Name: 'a', ID: 1 }, { Name: 'b', ID: 3 }], 't', 'ID')
    expect(await sql.select('t', { ID: 1 })).toEqual([expect.objectContaining({ Name: 'a' })])
    expect(await sql.select('t', { ID: 2 })).toEqual([expect.objectContaining({ Creater: '乙' })])
  })

  // The column `ID` keeps its spelling although the rows write `id` and `Id`. `order` works as a
  // name because names are quoted. Fields that a row lacks are read as null.
  it('adds the columns of all rows, ignoring letter case and including SQL keywords', async () => {
    await sql.create('t', ['ID'])
    await DBUtils.tableHandle<object>(
      [
        { id: 1, a: 1 },
        { id: 2, order: 2 },
        { Id: 3, B: 3 },
      ],
      't',
      'id',
    )
    expect(await sql.select('t')).toEqual([
      { ID: 1, a: 1, order: null, B: null },
      { ID: 2, a: null, order: 2, B: null },
      { ID: 3, a: null, order: null, B: 3 },
    ])
  })
})

// 'name' and 'id' exist already, and 'SIZE' repeats 'size', so one name stays. The last check
// shows that no table was created for 'never'.
it('updateTableColumns leaves the missing names in the list, and a missing table alone', async () => {
  await sql.create('t', ['id', 'Name'])
  const names = ['name', 'size', 'SIZE', 'id']
  await sql.updateTableColumns('t', names)
  expect(names).toEqual(['size'])
  await sql.updateTableColumns('never', ['id'])
  expect((await sql.execute("SELECT name FROM sqlite_master WHERE type = 'table'")).rows).toEqual([{ name: 't' }])
})

describe('saveRecords', () => {
  it('stores every record or fails and leaves the stored ones', async () => {
    await DBUtils.saveRecords('draft', 'id', [{ id: 1, text: 'old' }, { id: 2 }])
    const itself: Record<string, unknown> = {}
    // An object that contains itself can't be turned into JSON. The first record of `broken` could
    // be stored, but must not be without the second.
    itself.text = itself
    const broken = [
      { id: 1, text: 'new' },
      { id: 2, ...itself },
    ]
    await expect(DBUtils.saveRecords<object>('draft', 'id', broken)).rejects.toThrow('circular')
    expect(await sql.select('draft', { id: 1 })).toEqual([{ id: 1, text: 'old' }])
    await DBUtils.saveRecords('draft', 'id', { id: 1, text: 'new', photos: ['a'] })
    expect(await sql.select('draft', { id: 1 })).toEqual([{ id: 1, text: 'new', photos: ['a'] }])
  })

  it('fails when the disk is full, with the earlier record kept', async () => {
    await DBUtils.saveRecords('draft', 'id', { id: 1, text: 'old' })
    await sql.execute('PRAGMA max_page_count = 4')
    await expect(DBUtils.saveRecords('draft', 'id', { id: 1, text: 'x'.repeat(100_000) })).rejects.toThrow(
      '手机存储空间不足',
    )
    expect(await sql.select('draft')).toEqual([{ id: 1, text: 'old' }])
  })

  // The handle leaves the end of the transaction to the caller. The rollback brings the draft back
  // and undoes the record in 'sent'; if the table is gone as well, `select` still reads it as
  // empty.
  it('is rolled back with the other operations of its transaction', async () => {
    await DBUtils.saveRecords('draft', 'id', { id: 1 })
    const transaction = await sql.executeSQL()
    await DBUtils.saveRecords('sent', 'id', { id: 1 }, transaction)
    await sql.delete('draft', { id: 1 }, transaction)
    await transaction.rollback()
    expect(await ids('draft')).toEqual([1])
    expect(await ids('sent')).toEqual([])
  })
})
