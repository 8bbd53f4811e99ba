import { createHash } from 'node:crypto'
import { throwRefusal, type SignedCall, State } from '../action'
import { defineTable } from '../store/table'

interface Receipt {
  ReceiptID: string
  result: unknown
  /** Hash of the request content that was saved last. */
  digest?: string
}

const receipts = defineTable<Receipt>('receipt', 'ReceiptID', 'server')

/** How `performOnce` treats a record that is sent again. Without `correct` the first version stays. */
export interface ResendHandling<Result> {
  /**
   * Returns what others have done with the record since, in a few words. The repeated request is then refused with this
   * text. `hasChanged`: whether the request's content differs from the saved one.
   */
  describeLaterStep?: (result: Result, hasChanged: boolean) => string | null | undefined | false
  state?: State
  /** Saves the changed content. May return a new result, which then replaces the first one. */
  correct?: (result: Result) => Result | void
}

/** Fields that may differ when a phone sends the same record again, so they don't count as a change. */
const PRIVATE = new Set(['saveLocalTime', 'missionStatus', 'pics', 'CreateTime', 'UpdateTime'])

/** Sorts the fields and drops null: a phone may change both when it stores an unchanged record. */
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

/**
 * True while a corrected record is saved again. People who already have a message about the record then get no second
 * one.
 */
export const isSavingCorrection = () => isCorrection

function correctly<Result>(work: () => Result): Result {
  const before = isCorrection
  isCorrection = true
  try {
    return work()
  } finally {
    isCorrection = before
  }
}

/** Returns a call for one of several records in a request. Its resend key is made from the request's key and `index`. */
export const createCallForRequestPart = <Part>(call: SignedCall, content: Part, index = 0): SignedCall<Part> => ({
  ...call,
  content,
  resendKey: index && call.resendKey ? `${call.resendKey} ${index}` : call.resendKey,
})

/**
 * Runs `make` once for each resend key of a user. A repeated request has the same key and gets the first result, unless
 * the last parameter refuses or corrects it. `action` must contain the record's id if the record already exists.
 */
export function performOnce<Result>(
  { store, asker, resendKey, content }: SignedCall,
  action: string,
  make: () => Result,
  { describeLaterStep, state = State.refused, correct }: ResendHandling<Result> = {},
): Result {
  const ReceiptID = [asker.account.ID, action, String(resendKey)].join(' ')
  const digest = digestOf(content)
  const keep = (result: Result) => {
    store.table(receipts).put({ ReceiptID, result, digest })
    return result
  }
  const receipt = store.table(receipts).get(ReceiptID)
  if (!receipt) return keep(make())
  const result = receipt.result as Result
  const hasChanged = receipt.digest !== digest
  const event = describeLaterStep?.(result, hasChanged)
  if (event) throwRefusal(`${event}，本次修改未保存`, state)
  return hasChanged && correct ? keep(correctly(() => correct(result)) ?? result) : result
}
