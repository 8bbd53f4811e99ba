import { action } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import {
  assignHomeProblems,
  type HandOver as Found,
  handOver,
  judgeHomeProblems,
  serviceDesk,
} from '../../work/customerService'

/** For the page on which testers play the customer service. */
export const GetProjects = action(({ store, asker }) =>
  projectsOfOrganisation(store, asker.organisation).map(({ ProID, ProName }) => ({ ProID, ProName })),
)
export const GetDesk = action<string>((call) => serviceDesk(call, call.content))

export const HandOver = action<Found>((call) => handOver(call, call.content))
export const Assign = action<{ ids: string[]; AccountID: string }>((call) =>
  assignHomeProblems(call, call.content.ids, call.content.AccountID),
)
export const Agree = action<{ ids: string[] }>((call) => judgeHomeProblems(call, 'Agree', call.content.ids))
export const Refuse = action<{ ids: string[] }>((call) => judgeHomeProblems(call, 'Refuse', call.content.ids))
export const Close = action<{ ids: string[] }>((call) => judgeHomeProblems(call, 'Close', call.content.ids))
