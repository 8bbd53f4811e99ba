import type { SignedCall } from '../action'
import { defineTable } from '../store/table'

interface Receipt {
  ReceiptID: string
  result: unknown
}

const receipts = defineTable<Receipt>('receipt', 'ReceiptID')

/**
 * A phone that got no answer sends its record again, under the same key. It gets the first result; `again` takes over
 * what its user has changed in the record meanwhile.
 */
export function once<Result>(
  { store, asker }: SignedCall, action: string, key: unknown, make: () => Result, again?: (result: Result) => void,
): Result {
  if (key === undefined || key === null || key === '') return make()
  const ReceiptID = [asker.account.ID, action, String(key)].join(' ')
  const known = store.table(receipts).get(ReceiptID)
  if (known) {
    again?.(known.result as Result)
    return known.result as Result
  }
  const result = make()
  store.table(receipts).put({ ReceiptID, result })
  return result
}
