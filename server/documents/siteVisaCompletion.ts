/*
 * Describes change completions as a document kind: after the site's status 3, three office steps
 * lead through 4 and 5 to 6.
 */
import { changeCompletions } from '../work/changeOrders'
import { defineDocumentKind } from '../work/workflow/kinds'

export default defineDocumentKind({
  type: 2,
  module: 6,
  table: changeCompletions,
  nameOf: ({ ChangeName }) => ChangeName ?? '',
  statusAfterSite: 3,
  nextOfficeStatus: { 3: 4, 4: 5, 5: 6 },
  returnedStatus: 2,
})
