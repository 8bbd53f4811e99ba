import { action } from '../../action'
import { pilingFigures, pilingParents, pilingRegions, pilingTypes } from '../../figures/piles'
import { report } from '../../figures/report'
import {
  declarationsOfContract,
  listDeclarations,
  pilingResponse,
  revokeDeclaration,
  saveDeclaration,
} from '../../work/pilingApplies'

export const GetPageAuthority = action(listDeclarations)
export const GetPilingApplyCurrentResponse = action(pilingResponse)
export const Create = action(saveDeclaration)
export const Update = action(saveDeclaration)
export const Revoke = action(revokeDeclaration)
export const GetOutputPaymentPilingApplyPage = action(declarationsOfContract)

const pilingReport = (run: Parameters<typeof report>[1]) => report('800710', run, 'AcountPercent DESC')

export const GetPilingSumAcount = pilingReport(pilingFigures)
export const GetRegionPilingSumAcountStatistics = pilingReport(pilingRegions)
export const GetProjectPilingSumAcountStatisticsParent = pilingReport(pilingParents)
export const GetProjectPilingSumAcountPilingTypeNameStatisticsParent = pilingReport(pilingTypes)
