import { changeNotices, issueOrders } from '../work/changeOrders'
import { documentKind } from '../work/workflow/kinds'

export default documentKind({
  type: 6,
  module: 10,
  table: changeNotices,
  nameOf: ({ ChangeName }) => ChangeName ?? '',
  afterSite: 3,
  office: { 3: 4 },
  returned: 5,
  approved: issueOrders,
})
