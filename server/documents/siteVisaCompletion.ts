import { completions } from '../work/changeOrders'
import { documentKind } from '../work/workflow/kinds'

export default documentKind({
  type: 2,
  module: 6,
  table: completions,
  nameOf: ({ ChangeName }) => ChangeName ?? '',
  afterSite: 3,
  office: { 3: 4, 4: 5, 5: 6 },
  returned: 2,
})
