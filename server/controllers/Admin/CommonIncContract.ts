import { action, paged } from '../../action'
import { projectsOf } from '../../company/access'
import { OrgType } from '../../company/records'
import { incContracts } from '../../work/contracts'

interface Wish {
  ProjectID: string
  contractName: string | null
  HavePilingImg?: boolean
}

/** The owner and the supervisor see all contracts of a project, a firm its own. */
export const GetPageByOrgTypeCostSynergy = action<Wish>(({ content, page, store, asker }) => {
  const { ProjectID, contractName, HavePilingImg } = content
  if (!projectsOf(store, asker.organisation).some(({ ProID }) => ProID === ProjectID)) return paged([], page)
  const seesAll = [OrgType.owner, OrgType.supervisor].includes(asker.organisation.OrgType as 3)
  const found = store.table(incContracts).where({ ProID: ProjectID }).filter(contract =>
    (seesAll || contract.PartyBID === asker.organisation.id)
    && contract.ContractName.includes(contractName ?? '')
    && (!HavePilingImg || contract.HavePilingImg))
  return paged(found, page)
})
