import { settlements } from '../work/contractSettlements'
import { documentKind } from '../work/workflow/kinds'

export default documentKind({
  type: 5,
  module: 9,
  table: settlements,
  nameOf: ({ ContractName }) => ContractName ?? '',
  afterSite: 3,
  office: { 3: 4 },
  returned: 5,
})
