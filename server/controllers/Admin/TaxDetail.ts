import { action } from '../../action'
import { contractTaxes } from '../../work/contracts'

interface Wish {
  BusinessTableID?: string
  BusinessTableIDList?: string[]
}

/** The tax categories of one or several contracts, each listed once. */
export const List = action<Wish>(({ content: { BusinessTableID, BusinessTableIDList }, store }) => {
  const wanted = new Set(BusinessTableIDList ?? [BusinessTableID])
  const found = store
    .table(contractTaxes)
    .all()
    .filter((tax) => wanted.has(tax.BusinessTableID))
  return [...new Map(found.map((tax) => [`${tax.TaxCategoryName} ${tax.TaxRate}`, tax])).values()]
})
