import { action } from '../../action'
import { pilingFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import {
  declarationsOfContract, listDeclarations, pilingResponse, revokeDeclaration, saveDeclaration,
} from '../../work/pilingApplies'

export const GetPageAuthority = action(listDeclarations)
export const GetPilingApplyCurrentResponse = action(pilingResponse)
export const Create = action(saveDeclaration)
export const Update = action(saveDeclaration)
export const Revoke = action(revokeDeclaration)
export const GetOutputPaymentPilingApplyPage = action(declarationsOfContract)

export const GetPilingSumAcount = report('800710', call => {
  const { count, rate, overdue } = pilingFigures(call)
  return { Sum: count, AcountPercent: rate, Bcount: overdue }
})
