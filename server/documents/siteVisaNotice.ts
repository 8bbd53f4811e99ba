/*
 * Describes change notices as a document kind with a single office step, 3 to 4, and
 * `issueSynergyCommands` as its approval hook.
 */
import { changeNotices, issueSynergyCommands } from '../work/changeOrders'
import { defineDocumentKind } from '../work/workflow/kinds'

export default defineDocumentKind({
  type: 1,
  module: 5,
  table: changeNotices,
  nameOf: ({ ChangeName }) => ChangeName ?? '',
  statusAfterSite: 3,
  nextOfficeStatus: { 3: 4 },
  returnedStatus: 5,
  onApproved: issueSynergyCommands,
})
