/*
 * Describes piling declarations to the approval workflow. The site's approval leads straight to
 * status 4, so no office transitions are listed.
 */
import { pilingDeclarations } from '../work/piles'
import { defineDocumentKind } from '../work/workflow/kinds'

export default defineDocumentKind({
  type: 4,
  module: 8,
  table: pilingDeclarations,
  // The number comes first, so a declaration without a contract name still has a usable name.
  nameOf: ({ PilingApplyNo, ContractName }) => `${PilingApplyNo} ${ContractName ?? ''}`,
  statusAfterSite: 4,
  nextOfficeStatus: {},
  returnedStatus: 5,
})
