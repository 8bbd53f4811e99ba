import { projects } from '../company/records'
import { outputPayments } from '../work/outputPayments'
import { sendMessage } from '../work/tasks'
import { documentKind } from '../work/workflow/kinds'

const REGISTER_INVOICE = 24

export default documentKind({
  type: 3,
  module: 7,
  table: outputPayments,
  nameOf: ({ Theme }) => Theme ?? '',
  afterSite: 3,
  office: { 3: 4 },
  returned: 5,
  approved(store, { OutputPaymentID, ProID, CreaterID, Theme }) {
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
