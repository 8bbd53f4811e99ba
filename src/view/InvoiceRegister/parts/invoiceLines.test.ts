import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useLineEditor } from '@/components/lineEditor'
import type { InvoiceLine } from '@/services/invoices'
import { createBlankInvoiceLine, findInvoiceLineMistake } from './invoiceLines'

const filled: InvoiceLine = { Name: '钢筋', AssessAmount: '0', TaxAmount: '0', TaxRate: '0', Remark: null }
const save = vi.fn<(lines: InvoiceLine[]) => void>()

beforeEach(() => {
  memoryPhone.reset()
  save.mockClear()
})

const edit = (...lines: InvoiceLine[]) =>
  effectScope().run(() =>
    useLineEditor({ lines, newLine: createBlankInvoiceLine, findMistake: findInvoiceLineMistake, save }),
  )!

it.each<[string, InvoiceLine[], boolean]>([
  ['no line', [], true],
  ['zeros, and no remark', [filled], true],
  ['an earlier line that was emptied later', [createBlankInvoiceLine(), filled], true],
  ['a new line', [filled, createBlankInvoiceLine()], false],
  ...(['Name', 'AssessAmount', 'TaxAmount', 'TaxRate'] as const).map(
    (field) =>
      [`a last line without ${field}`, [filled, { ...filled, [field]: '' }], false] as [string, InvoiceLine[], boolean],
  ),
])('lines can be added and saved unless the last line is incomplete: %s', (_, lines, isFine) => {
  const before = structuredClone(lines)
  const editor = edit(...lines)
  editor.save()
  expect(save.mock.calls.map(([given]) => given)).toEqual(isFine ? [before] : [])
  editor.add()
  expect(editor.lines).toEqual(isFine ? [...before, createBlankInvoiceLine()] : before)
  expect(memoryPhone.toasts).toEqual(isFine ? [] : ['请输入完整内容,再保存', '请输入内容完整,再添加发票清单'])
})
