import type { LineMistake, LineAction } from '@/components/lineEditor'
import type { InvoiceLine } from '@/services/invoices'

const MESSAGES: Record<LineAction, string> = {
  add: '请输入内容完整,再添加发票清单',
  save: '请输入完整内容,再保存',
}

export const createBlankInvoiceLine = (): InvoiceLine => ({
  Name: null,
  AssessAmount: null,
  TaxAmount: null,
  TaxRate: null,
  Remark: null,
})

const isComplete = ({ Name, AssessAmount, TaxAmount, TaxRate }: InvoiceLine) =>
  [Name, AssessAmount, TaxAmount, TaxRate].every((value) => value !== null && value !== '')

/** Checks only the last line: each of the others was complete when the next one was added. */
export function findInvoiceLineMistake(lines: readonly InvoiceLine[], step: LineAction): LineMistake | undefined {
  const last = lines.at(-1)
  return last && !isComplete(last) ? { index: lines.length - 1, message: MESSAGES[step] } : undefined
}
