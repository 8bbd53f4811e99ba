import { action } from '../../action'
import { organisations, OrgType } from '../../company/records'

/** The owner's organisations: the group, its regions and their projects. */
export const GetAllOrgTree = action(({ store, asker: { organisation: { TopOrgID } } }) =>
  store.table(organisations).where({ TopOrgID, OrgType: OrgType.owner }).map(each => ({ ...each, isdeleted: false })))
