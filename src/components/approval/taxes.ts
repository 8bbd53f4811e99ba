import { computed, ref } from 'vue'
import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { type TaxCategory, TaxDetailList, type TaxLine } from '@/services/workflow'
import { formatCurrency, withDistinctTexts } from '@/utils'
import { type DocumentValues, isValueFilled } from './values'

export const amountText = (amount: string | number | null | undefined, decimals = 2) =>
  amount === null || amount === undefined || amount === '' ? '' : formatCurrency(Number(amount), '', 3, decimals)

/** For example "建筑服务-9%"; without a category, a request to choose one. */
export const taxCategoryText = ({ TaxCategoryName, TaxRate }: TaxCategory) =>
  TaxCategoryName ? `${TaxCategoryName}-${percentText(TaxRate)}` : '请选择税率'

export const percentText = (rate: number | null | undefined) => `${Number(((rate ?? 0) * 100).toFixed(6))}%`

/** Reads the tax categories of a contract. Ignores the response if the user has chosen another contract meanwhile. */
export function useContractTaxCategories() {
  const categories = ref<TaxCategory[]>([])
  let newest = ''

  return {
    categories,
    async read(IncContractID: string) {
      newest = IncContractID
      const before = categories.value
      // Until the new categories arrive, the user must not choose a category of the previous contract.
      categories.value = []
      try {
        const found = await TaxDetailList({ BusinessTableID: IncContractID })
        if (newest === IncContractID) categories.value = found
      } catch {
        if (newest === IncContractID) categories.value = before
        shell.toast('获取税目明细失败')
      }
    },
  }
}

/** Lets the user divide a document's amount among the tax categories of its contract. */
export function useTaxLineEditor(
  values: Pick<DocumentValues<object>, 'taxLines' | 'removedLines'>,
  amount: () => string | number | null,
  categories: () => readonly TaxCategory[],
  Type?: number,
) {
  function remove(line: TaxLine) {
    if (line.TaxDetailID) values.removedLines.push({ ...line, IsDeleted: 1 })
    values.taxLines.splice(values.taxLines.indexOf(line), 1)
  }

  return {
    remove,
    removeAll: () => [...values.taxLines].forEach(remove),
    /** The amount is a deduction, so its parts may be negative too. */
    isNegative: computed(() => Number(amount()) < 0),
    canAdd: computed(() => isValueFilled(amount()) && categories().length > values.taxLines.length),
    /** There is an amount to divide, but no tax category to choose, and no line yet. */
    isStuck: computed(() => isValueFilled(amount()) && !categories().length && !values.taxLines.length),
    add() {
      const [only, ...others] = categories()
      const isSure = only && !others.length
      values.taxLines.push({
        TaxCategoryName: isSure ? only.TaxCategoryName : '',
        TaxRate: isSure ? only.TaxRate : 0,
        AssessAmountTax: isSure ? (amount() ?? '') : '',
        AssessAmount: '',
        ...(Type !== undefined && { Type }),
      })
    },
    async choose(line: TaxLine) {
      if (!categories().length) return shell.toast('暂无数据')
      // If several categories have the same name, the list shows their rates, too.
      const offered = withDistinctTexts(categories(), ({ TaxCategoryName }) => TaxCategoryName, taxCategoryText)
      const category = await NativeUI.showList(offered, 'text')
      if (category) Object.assign(line, { TaxCategoryName: category.TaxCategoryName, TaxRate: category.TaxRate })
    },
  }
}

export type TaxLineEditor = ReturnType<typeof useTaxLineEditor>
