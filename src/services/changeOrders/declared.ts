import type { BillLine } from './records'

/** What the owner's verifier agrees to with a line of a bill: whatever he has found holds for this alone. */
export const declaredText = ({ Content, UnitName, EntryNumber, UnitPrice }: BillLine): string =>
  [Content, UnitName, EntryNumber, UnitPrice].map((value) => value ?? '').join('\n')
