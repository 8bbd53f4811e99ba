import type { CompletionBillLine } from './records'

/**
 * Joins the fields that the contractor has declared in a bill line. When this text changes, the server drops the
 * quantity that the owner has verified.
 */
export const comparableBillLineText = ({ Content, UnitName, EntryNumber, UnitPrice }: CompletionBillLine): string =>
  [Content, UnitName, EntryNumber, UnitPrice].map((value) => value ?? '').join('\n')
