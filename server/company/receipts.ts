import { createHash } from 'node:crypto'
import { refuse, type SignedCall, State } from '../action'
import { defineTable } from '../store/table'

interface Receipt {
  ReceiptID: string
  result: unknown
  /** Tells what was sent last. */
  digest?: string
}

const receipts = defineTable<Receipt>('receipt', 'ReceiptID', 'server')

/** What becomes of a record that comes again under its key. Without `correct` it stays as it came first. */
export interface Again<Result> {
  /**
   * Who has gone on from what came first, in a few words: what its author has changed since then comes too late, and he
   * is told. So he is when he has changed nothing, where others have undone what he did.
   */
  since?: (result: Result, hasChanged: boolean) => string | null | undefined | false
  state?: State
  /** Takes over what its author has changed; may answer another result. */
  correct?: (result: Result) => Result | void
}

/** What phones keep for themselves, make anew at each attempt, or have read again in between. */
const PRIVATE = new Set(['saveLocalTime', 'missionStatus', 'pics', 'CreateTime', 'UpdateTime'])

/** Drafts and queues give a record back with its fields in another order, and null where it had none. */
const inOrder = (value: unknown) =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? Object.fromEntries(
        Object.entries(value)
          .filter(([, part]) => part !== null)
          .sort(([one], [other]) => (one < other ? -1 : 1)),
      )
    : value

const digestOf = (content: unknown) =>
  createHash('sha256')
    .update(JSON.stringify(content, (field, value: unknown) => (PRIVATE.has(field) ? undefined : inOrder(value))) ?? '')
    .digest('base64')

let isCorrection = false

/** Nobody hears twice of a record that comes again. */
export const isCorrecting = () => isCorrection

function correctly<Result>(work: () => Result): Result {
  const before = isCorrection
  isCorrection = true
  try {
    return work()
  } finally {
    isCorrection = before
  }
}

/** The call as if it had brought only this part of its content, under the key in it or by its place among the others. */
export const partOf = <Part>(
  call: SignedCall,
  content: Part,
  inside?: string | number | null,
  place = 0,
): SignedCall<Part> => ({ ...call, content, key: inside || (place && call.key ? `${call.key} ${place}` : call.key) })

/**
 * A phone that got no answer sends its record again, under the same key: it is made once, and whoever sends it gets the
 * first result. `action` names the record, too, where there is one already: a key belongs to both, and to its user.
 */
export function once<Result>(
  { store, asker, key, content }: SignedCall,
  action: string,
  make: () => Result,
  { since, state = State.refused, correct }: Again<Result> = {},
): Result {
  if (!key) return make()
  const ReceiptID = [asker.account.ID, action, String(key)].join(' ')
  const digest = digestOf(content)
  const keep = (result: Result) => {
    store.table(receipts).put({ ReceiptID, result, digest })
    return result
  }
  const known = store.table(receipts).get(ReceiptID)
  if (!known) return keep(make())
  const result = known.result as Result
  const hasChanged = known.digest !== digest
  const event = since?.(result, hasChanged)
  if (event) refuse(`${event}，本次修改未保存`, state)
  return hasChanged && correct ? keep(correctly(() => correct(result)) ?? result) : result
}
