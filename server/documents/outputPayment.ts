/*
 * Describes payment requests to the approval workflow, and on approval asks their creator to
 * register the invoice.
 */
import { projects } from '../company/records'
import { outputPayments } from '../work/outputPayments'
import { sendMessage } from '../work/tasks'
import { defineDocumentKind } from '../work/workflow/kinds'

const REGISTER_INVOICE = 24

export default defineDocumentKind({
  type: 3,
  module: 7,
  table: outputPayments,
  nameOf: ({ Theme }) => Theme ?? '',
  statusAfterSite: 3,
  nextOfficeStatus: { 3: 4 },
  returnedStatus: 5,
  // Needs the project's row to exist: the "!" merely satisfies the type checker. A request without
  // a theme sends an empty text.
  onApproved(store, { OutputPaymentID, ProID, CreaterID, Theme }) {
    sendMessage(store, CreaterID, {
      module: 7,
      record: OutputPaymentID,
      place: store.whole.table(projects).get(ProID)!,
      next: [],
      title: '付款申请已通过，请登记发票',
      text: Theme ?? '',
      code: REGISTER_INVOICE,
    })
  },
})
