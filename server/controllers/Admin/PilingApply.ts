import { action, paged } from '../../action'
import { pilingFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import { pilingDeclarations } from '../../work/piles'

export const GetOutputPaymentPilingApplyPage =
  action<{ IncContractID: string; PilingApplyNo: string | null }>(({ content, page, store }) => {
    const { IncContractID, PilingApplyNo } = content
    const declarations = store.table(pilingDeclarations).where({ IncContractID })
    return paged(declarations.filter(each => each.PilingApplyNo.includes(PilingApplyNo ?? '')), page)
  })

export const GetPilingSumAcount = report('800710', call => {
  const { count, rate, overdue } = pilingFigures(call)
  return { Sum: count, AcountPercent: rate, Bcount: overdue }
})
