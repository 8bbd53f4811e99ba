/*
 * Describes design change notices to the approval workflow, with the office step from status 3 to
 * 4. Approval also runs issueSynergyCommands.
 */
import { changeNotices, issueSynergyCommands } from '../work/changeOrders'
import { defineDocumentKind } from '../work/workflow/kinds'

export default defineDocumentKind({
  type: 6,
  module: 10,
  table: changeNotices,
  nameOf: ({ ChangeName }) => ChangeName ?? '',
  statusAfterSite: 3,
  nextOfficeStatus: { 3: 4 },
  returnedStatus: 5,
  onApproved: issueSynergyCommands,
})
