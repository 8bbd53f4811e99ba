import type { SignedCall } from '../action'
import { defineTable } from '../store/table'

interface Receipt {
  ReceiptID: string
  result: unknown
}

const receipts = defineTable<Receipt>('receipt', 'ReceiptID', 'server')

/**
 * A phone that got no answer sends its record again, under the same key. It gets the first result; `again` takes over
 * what its user has changed in the record meanwhile, and may answer what has become of it, or `renew` the result for the
 * next time. The key stands in the record, or beside the content.
 */
export function once<Result>(
  { store, asker, key: beside }: SignedCall, action: string, inside: unknown, make: () => Result,
  again?: (result: Result, renew: (result: Result) => void) => Result | void,
): Result {
  const key = [inside, beside].find(value => value !== undefined && value !== null && value !== '')
  if (key === undefined) return make()
  const ReceiptID = [asker.account.ID, action, String(key)].join(' ')
  const keep = (result: Result) => { store.table(receipts).put({ ReceiptID, result }) }
  const known = store.table(receipts).get(ReceiptID)
  if (known) return again?.(known.result as Result, keep) ?? known.result as Result
  const result = make()
  keep(result)
  return result
}
