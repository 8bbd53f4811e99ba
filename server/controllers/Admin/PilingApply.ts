import { action } from '../../action'
import {
  countPileDeclarations,
  pilingCountsByParentProject,
  pilingCountsByRegion,
  pilingCountsByDiameter,
} from '../../figures/piles'
import { reportAction } from '../../figures/report'
import {
  listApprovedDeclarations,
  listPilingDeclarations,
  readPilingResponse,
  revokePilingDeclaration,
  savePilingDeclaration,
} from '../../work/pilingApplies'

export const GetPageAuthority = action(listPilingDeclarations)
export const GetPilingApplyCurrentResponse = action(readPilingResponse)
export const Create = action(savePilingDeclaration)
export const Update = action(savePilingDeclaration)
export const Revoke = action(revokePilingDeclaration)
export const GetOutputPaymentPilingApplyPage = action(listApprovedDeclarations)

const pilingReport = (run: Parameters<typeof reportAction>[1]) => reportAction('800710', run, 'AcountPercent DESC')

export const GetPilingSumAcount = pilingReport(countPileDeclarations)
export const GetRegionPilingSumAcountStatistics = pilingReport(pilingCountsByRegion)
export const GetProjectPilingSumAcountStatisticsParent = pilingReport(pilingCountsByParentProject)
export const GetProjectPilingSumAcountPilingTypeNameStatisticsParent = pilingReport(pilingCountsByDiameter)
