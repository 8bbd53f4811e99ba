import type { LineMistake, LineAction } from '@/components/lineEditor'
import type { CompletionBillLine } from '@/services/changeOrders'
import { productOfDecimals, sumOfDecimals } from '@/utils/decimals'
import { isValueFilled } from '../approval/values'

export const emptyBillLine = (): CompletionBillLine => ({
  Content: null,
  UnitName: null,
  EntryNumber: null,
  UnitPrice: null,
  CombinedPrice: 0,
  ReceiptNumber: null,
  ReceiptContent: null,
})

const FOUR_DECIMALS = /^-?\d+(\.\d{1,4})?$/
const decimal = (value: string | number | null) => Number.parseFloat(String(value ?? ''))

const incomplete: Record<LineAction, string> = { add: '请输入内容完整,再添加工程量清单', save: '请输入内容完整,再保存' }

const tests: [holds: (line: CompletionBillLine) => unknown, message: string | null][] = [
  [({ Content, UnitName, UnitPrice, EntryNumber }) => Content && UnitName && UnitPrice && EntryNumber, null],
  [({ EntryNumber }) => decimal(EntryNumber) !== 0, '申报工程量不允许为0'],
  [({ UnitPrice }) => decimal(UnitPrice) !== 0, '单价不允许为0'],
  [({ UnitPrice }) => FOUR_DECIMALS.test(String(UnitPrice)), '单价只能输入最多四位小数点'],
  [({ EntryNumber }) => FOUR_DECIMALS.test(String(EntryNumber)), '申报工程量只能输入最多四位小数点'],
]

/** Returns the first mistake. Each test checks all lines before the next test begins. */
export function findBillMistake(lines: readonly CompletionBillLine[], step: LineAction): LineMistake | undefined {
  for (const [holds, message] of tests) {
    const index = lines.findIndex((line) => !holds(line))
    if (index >= 0) return { index, message: message ?? incomplete[step] }
  }
  return undefined
}

/** Unit price times quantity. While one of them is missing, the line keeps its last price. */
export const billLinePrice = ({ UnitPrice, EntryNumber, CombinedPrice }: CompletionBillLine): number =>
  isValueFilled(UnitPrice) && isValueFilled(EntryNumber)
    ? decimal(UnitPrice) * decimal(EntryNumber) || 0
    : CombinedPrice

/** Empty while the line has no price. */
export const billLinePriceText = (line: CompletionBillLine): string =>
  billLinePrice(line) ? billLinePrice(line).toFixed(4) : ''

/** Returns a message if `receipt` is no number, has over four decimals or exceeds the declared quantity. */
export function findVerifiedQuantityMistake({ EntryNumber }: CompletionBillLine, receipt: string): string | undefined {
  if (!FOUR_DECIMALS.test(receipt)) return '只能输入最多四位小数点'
  return decimal(receipt) > decimal(EntryNumber) ? '核实工程量不能大于申报工程量' : undefined
}

/** The owner hasn't verified the quantity yet: it is empty or 0, and has no explanation. */
export const isQuantityUnverified = ({ ReceiptNumber, ReceiptContent }: CompletionBillLine) =>
  !Number(ReceiptNumber) && !ReceiptContent

const asDeclared = (line: CompletionBillLine): CompletionBillLine => ({ ...line, ReceiptNumber: line.EntryNumber })

/** Where the owner has verified no quantity, the declared quantity counts as verified. */
export const withVerifiedQuantities = (lines: readonly CompletionBillLine[]): CompletionBillLine[] =>
  lines.map((line) => (isQuantityUnverified(line) ? asDeclared(line) : line))

/** Prefills empty verified quantities with the declared ones. Quantities entered before stay, even a 0. */
export const prefillVerifiedQuantities = (lines: readonly CompletionBillLine[]): CompletionBillLine[] =>
  lines.map((line) => (isValueFilled(line.ReceiptNumber) ? line : asDeclared(line)))

export const completionBillTotal = (lines: readonly CompletionBillLine[]): number =>
  sumOfDecimals(lines.map(({ UnitPrice, EntryNumber }) => productOfDecimals(UnitPrice, EntryNumber) ?? 0)) ?? 0

/** What the bill's page receives and returns: the present lines, and the removed ones. */
export type EditedBillLines = [lines: CompletionBillLine[], removed: CompletionBillLine[]]
