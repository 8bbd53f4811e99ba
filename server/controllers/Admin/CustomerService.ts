import { action } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import {
  assignHouseProblems,
  type HouseFindings as Found,
  registerHouseProblems,
  decideHouseProblems,
  readCustomerServicePageData,
} from '../../work/customerService'

/** The projects that testers can choose on the page where they act as customer service. */
export const GetProjects = action(({ store, asker }) =>
  projectsOfOrganisation(store, asker.organisation).map(({ ProID, ProName }) => ({ ProID, ProName })),
)
export const GetDesk = action<string>((call) => readCustomerServicePageData(call, call.content))

export const HandOver = action<Found>((call) => registerHouseProblems(call, call.content))
export const Assign = action<{ ids: string[]; AccountID: string }>((call) =>
  assignHouseProblems(call, call.content.ids, call.content.AccountID),
)
export const Agree = action<{ ids: string[] }>((call) => decideHouseProblems(call, 'Agree', call.content.ids))
export const Refuse = action<{ ids: string[] }>((call) => decideHouseProblems(call, 'Refuse', call.content.ids))
export const Close = action<{ ids: string[] }>((call) => decideHouseProblems(call, 'Close', call.content.ids))
