/*
 * Describes contract settlements to the approval workflow: status 3 after the site, then 4 from
 * the office, or 5 if returned.
 */
import { settlements } from '../work/contractSettlements'
import { defineDocumentKind } from '../work/workflow/kinds'

export default defineDocumentKind({
  type: 5,
  module: 9,
  table: settlements,
  nameOf: ({ ContractName }) => ContractName ?? '',
  statusAfterSite: 3,
  nextOfficeStatus: { 3: 4 },
  returnedStatus: 5,
})
