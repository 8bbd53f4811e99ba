import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlValue, Statement, StatementResult } from '../../types'
import { DATABASE_DISK_FULL_CODE, DATABASE_FILE_ERROR_CODE } from './protocol'

export class DatabaseError extends Error {
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message)
  }
}

/**
 * SQLite's raw functions. With the package's functions for binding and reading values, storing a long list would take
 * more than twice as long.
 */
interface Functions {
  sqlite3_bind_blob(statement: number, index: number, address: number, length: number, destructor: number): number
  sqlite3_bind_double(statement: number, index: number, value: number): number
  sqlite3_bind_int(statement: number, index: number, value: number): number
  sqlite3_bind_null(statement: number, index: number): number
  sqlite3_bind_text(statement: number, index: number, address: number, length: number, destructor: number): number
  sqlite3_bind_parameter_count(statement: number): number
  sqlite3_clear_bindings(statement: number): number
  sqlite3_column_blob(statement: number, index: number): number
  sqlite3_column_bytes(statement: number, index: number): number
  sqlite3_column_double(statement: number, index: number): number
  sqlite3_column_text(statement: number, index: number): number
  sqlite3_column_type(statement: number, index: number): number
  sqlite3_get_autocommit(database: number): number
  sqlite3_reset(statement: number): number
  sqlite3_step(statement: number): number
  sqlite3_total_changes(database: number): number
}

const INTEGER = 1
const FLOAT = 2
const TEXT = 3
const NULL = 5
const RANGE = 25
const ROW = 100
const DONE = 101
/** Tells SQLite not to copy the bound bytes: they stay in place until the statement is reset. */
const STATIC = 0
const MAX_PREPARED_STATEMENTS = 200

const encoder = new TextEncoder()
const decoder = new TextDecoder()

/** One open database file. Everything here is synchronous: a statement that has begun can't be interrupted. */
export class DatabaseConnection {
  private readonly functions: Functions
  private readonly prepared = new Map<string, PreparedStatement>()
  private scratch = { address: 0, size: 0 }
  private view = new Uint8Array()

  /** `lacksRoom` returns whether the last write failed because the phone is full: SQLite reports only a broken file. */
  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly database: Database,
    private readonly lacksRoom = () => false,
  ) {
    this.functions = sqlite.wasm.exports as Functions
  }

  run({ sql, values = [] }: Statement): StatementResult {
    const pointer = this.prepare(sql).pointer as number
    const changesBefore = this.functions.sqlite3_total_changes(this.handle)
    try {
      this.bind(pointer, values)
      const rows = this.readRows(pointer)
      return { rows, changes: this.functions.sqlite3_total_changes(this.handle) - changesBefore }
    } finally {
      this.functions.sqlite3_reset(pointer)
      this.functions.sqlite3_clear_bindings(pointer)
    }
  }

  /** Runs the statement once for each list of values. Calls `refuse` for a list that fails, and goes on. */
  repeat(
    sql: string,
    lists: readonly (readonly SqlValue[])[],
    refuse: (index: number, error: unknown) => void,
  ): StatementResult {
    const pointer = this.prepare(sql).pointer as number
    const changesBefore = this.functions.sqlite3_total_changes(this.handle)
    lists.forEach((values, index) => {
      try {
        this.bind(pointer, values)
        const state = this.functions.sqlite3_step(pointer)
        if (state !== DONE && state !== ROW)
          throw this.failure() ?? new DatabaseError('the statement did not complete', state)
      } catch (error) {
        refuse(index, error)
      } finally {
        this.functions.sqlite3_reset(pointer)
      }
    })
    this.functions.sqlite3_clear_bindings(pointer)
    return { rows: [], changes: this.functions.sqlite3_total_changes(this.handle) - changesBefore }
  }

  isInTransaction(): boolean {
    return this.functions.sqlite3_get_autocommit(this.handle) === 0
  }

  close() {
    for (const statement of this.prepared.values()) statement.finalize()
    this.prepared.clear()
    this.sqlite.wasm.dealloc(this.scratch.address)
    this.database.close()
  }

  private get handle() {
    return this.database.pointer as number
  }

  /** SQLite's memory. Makes a new view of it after the memory has grown, which empties the earlier view. */
  private get heap() {
    if (!this.view.length) this.view = this.sqlite.wasm.heap8u() as Uint8Array<ArrayBuffer>
    return this.view
  }

  private prepare(sql: string): PreparedStatement {
    const known = this.prepared.get(sql)
    if (known) return known
    if (this.prepared.size >= MAX_PREPARED_STATEMENTS) {
      const [oldest, statement] = this.prepared.entries().next().value!
      statement.finalize()
      this.prepared.delete(oldest)
    }
    try {
      const statement = this.database.prepare(sql)
      this.prepared.set(sql, statement)
      return statement
    } catch (error) {
      throw this.failure() ?? error
    }
  }

  private bind(statement: number, values: readonly SqlValue[]) {
    if (this.functions.sqlite3_bind_parameter_count(statement) !== values.length) {
      throw new DatabaseError('number of values does not match the placeholders of the statement', RANGE)
    }
    let free = this.reserve(values)
    const { heap } = this
    values.forEach((value, position) => {
      const index = position + 1
      if (typeof value === 'string') {
        const written = encode(value, heap, free)
        this.functions.sqlite3_bind_text(statement, index, free, written, STATIC)
        free += written
      } else if (typeof value === 'number') {
        this.bindNumber(statement, index, value)
      } else if (value instanceof Uint8Array) {
        heap.set(value, free)
        this.functions.sqlite3_bind_blob(statement, index, free, value.length, STATIC)
        free += value.length
      } else {
        this.functions.sqlite3_bind_null(statement, index)
      }
    })
  }

  private bindNumber(statement: number, index: number, value: number) {
    if ((value | 0) === value) this.functions.sqlite3_bind_int(statement, index, value)
    else this.functions.sqlite3_bind_double(statement, index, value)
  }

  /** Reserves memory for the values in their longest encoding, and returns its address. */
  private reserve(values: readonly SqlValue[]): number {
    let needed = 1
    for (const value of values) {
      if (typeof value === 'string') needed += value.length * 3
      else if (value instanceof Uint8Array) needed += value.length
    }
    if (needed > this.scratch.size) {
      this.sqlite.wasm.dealloc(this.scratch.address)
      this.scratch = { address: 0, size: 0 }
      const size = Math.max(needed * 2, 1 << 16)
      this.scratch = { address: this.sqlite.wasm.alloc(size), size }
    }
    return this.scratch.address
  }

  private readRows(pointer: number): StatementResult['rows'] {
    const rows: StatementResult['rows'] = []
    let names: string[] | undefined
    let state = this.functions.sqlite3_step(pointer)
    for (; state === ROW; state = this.functions.sqlite3_step(pointer)) {
      // Reads the names after the first step: the table may have got new columns since the statement was prepared.
      names ??= Array.from({ length: this.sqlite.capi.sqlite3_column_count(pointer) }, (_, index) =>
        this.sqlite.capi.sqlite3_column_name(pointer, index),
      )
      const row: Record<string, SqlValue> = {}
      for (let index = 0; index < names.length; index++) row[names[index]!] = this.readValue(pointer, index)
      rows.push(row)
    }
    if (state !== DONE) throw this.failure() ?? new DatabaseError('the statement did not complete', state)
    return rows
  }

  private readValue(statement: number, index: number): SqlValue {
    switch (this.functions.sqlite3_column_type(statement, index)) {
      case NULL:
        return null
      case FLOAT:
        return this.functions.sqlite3_column_double(statement, index)
      case TEXT:
        return this.readText(statement, index)
      case INTEGER: {
        const value = this.functions.sqlite3_column_double(statement, index)
        return Number.isSafeInteger(value) ? value : this.readText(statement, index)
      }
      default:
        return this.readBytes(statement, index, this.functions.sqlite3_column_blob(statement, index)).slice()
    }
  }

  private readText(statement: number, index: number): string {
    return decode(this.readBytes(statement, index, this.functions.sqlite3_column_text(statement, index)))
  }

  private readBytes(statement: number, index: number, address: number): Uint8Array {
    const length = this.functions.sqlite3_column_bytes(statement, index)
    return this.heap.subarray(address, address + length)
  }

  private failure(): DatabaseError | null {
    const told = this.sqlite.capi.sqlite3_errcode(this.handle)
    const code = (told & 0xff) === DATABASE_FILE_ERROR_CODE && this.lacksRoom() ? DATABASE_DISK_FULL_CODE : told
    return code ? new DatabaseError(this.sqlite.capi.sqlite3_errmsg(this.handle), code) : null
  }
}

/**
 * Shorter texts are converted here: calling the encoder or the decoder would take longer than the conversion itself.
 */
const SHORT = 64

function encode(text: string, heap: Uint8Array, start: number): number {
  let end = start
  if (text.length < SHORT) {
    for (let index = 0; index < text.length; index++) {
      const unit = text.charCodeAt(index)
      if (unit < 0x80) heap[end++] = unit
      else if (unit < 0x800) {
        heap[end++] = 0xc0 | (unit >> 6)
        heap[end++] = 0x80 | (unit & 0x3f)
      } else if (unit < 0xd800 || unit > 0xdfff) {
        heap[end++] = 0xe0 | (unit >> 12)
        heap[end++] = 0x80 | ((unit >> 6) & 0x3f)
        heap[end++] = 0x80 | (unit & 0x3f)
      } else return encoder.encodeInto(text, heap.subarray(start)).written
    }
    return end - start
  }
  return encoder.encodeInto(text, heap.subarray(start)).written
}

function decode(bytes: Uint8Array): string {
  if (bytes.length >= SHORT) return decoder.decode(bytes)
  let text = ''
  for (const byte of bytes) {
    if (byte > 127) return decoder.decode(bytes)
    text += String.fromCharCode(byte)
  }
  return text
}
