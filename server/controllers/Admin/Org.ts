import { action } from '../../action'
import { projectsOfOrganisation } from '../../company/access'
import { organisations, OrgType } from '../../company/records'

/** The owner's organisations: the group, its regions and their projects. */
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

/** The regions in whose projects the asker has a part; the group's people see them all. */
export const GetAutoRegionOrgList = action(({ store, asker: { organisation } }) => {
  const regions = new Set(projectsOfOrganisation(store, organisation).map(({ RegionOrgID }) => RegionOrgID))
  return store
    .table(organisations)
    .all()
    .filter(({ id, parentid }) => regions.has(id) || parentid === organisation.id)
    .map(({ id, name }) => ({ id, name }))
})
