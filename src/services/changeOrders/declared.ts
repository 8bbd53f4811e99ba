import type { BillLine } from './records'

/**
 * Joins what the contractor has declared in a bill line. The owner's findings are valid only while this text stays the
 * same.
 */
export const comparableDeclaredText = ({ Content, UnitName, EntryNumber, UnitPrice }: BillLine): string =>
  [Content, UnitName, EntryNumber, UnitPrice].map((value) => value ?? '').join('\n')
