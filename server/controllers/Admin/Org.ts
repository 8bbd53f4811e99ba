import { action } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { organisations, OrgType } from '../../company/records'

/** All organisations of the owner: the group, its regions and their project offices. */
export const GetAllOrgTree = action(
  ({
    store,
    asker: {
      organisation: { TopOrgID },
    },
  }) =>
    store
      .table(organisations)
      .where({ TopOrgID, OrgType: OrgType.owner })
      .map((each) => ({ ...each, isdeleted: false })),
)

/** The regions of the user's projects. Users of the group also get its regions without a project. */
export const GetAutoRegionOrgList = action(({ store, asker: { organisation } }) => {
  const regions = new Set(projectsOfOrganisation(store, organisation).map(({ RegionOrgID }) => RegionOrgID))
  const isGroup = organisation.id === organisation.TopOrgID
  return store
    .table(organisations)
    .all()
    .filter(({ id, parentid }) => regions.has(id) || (isGroup && parentid === organisation.id))
    .map(({ id, name }) => ({ id, name }))
})
