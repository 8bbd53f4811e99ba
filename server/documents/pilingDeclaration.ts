import { pilingDeclarations } from '../work/piles'
import { documentKind } from '../work/workflow/kinds'

export default documentKind({
  type: 4,
  module: 8,
  table: pilingDeclarations,
  nameOf: ({ PilingApplyNo, ContractName }) => `${PilingApplyNo} ${ContractName ?? ''}`,
  afterSite: 4,
  office: {},
  returned: 5,
})
