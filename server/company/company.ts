/*
 * Fills a store with sample organisations, projects, buildings and firms from the group plans, and
 * has staff added to them. A group, its regions and one office per project form a tree linked by
 * `parentid`. Firms stand outside that tree and are tied to projects by contractor rows. Ids are
 * computed from names, so separate steps can refer to the same record without passing it along.
 */
import type { Store } from '../store/store'
import { addProjectBuildings } from './construction'
import { addSamplePeople, addStaff, organisationId } from './people'
import { type GroupPlan, groupPlans, type ProjectPlan } from './plan'
import { accounts, contractors, type Organisation, organisations, OrgType, projects, sampleId, NO_ID } from './records'

const createtime = '2025-01-06 09:00:00'

/** Adds the organisations, projects, buildings and people that all sample records refer to. */
export function addSampleCompany(store: Store): void {
  for (const group of groupPlans) {
    addGroup(store, group)
    addFirms(store, group)
  }
  addSamplePeople(store)
}

/** Adds regions to an existing group, with their projects, firms and people. */
export function addRegions(store: Store, plan: GroupPlan): void {
  // Must be collected before anything is added, because the difference afterwards tells which
  // organisations need staff. `addGroup` puts the existing group's row again, and this set keeps
  // the group from being staffed a second time.
  const existingIds = new Set(
    store
      .table(organisations)
      .all()
      .map(({ id }) => id),
  )
  addGroup(store, plan)
  addFirms(store, plan)
  // New staff share the password hash of the first account; the default keeps the destructuring
  // from failing when there are no accounts.
  const [{ passwordHash } = { passwordHash: '' }] = store.table(accounts).all()
  addStaff(
    store,
    store
      .table(organisations)
      .all()
      .filter(({ id }) => !existingIds.has(id)),
    passwordHash,
    500,
  )
}

function addGroup(store: Store, group: GroupPlan): void {
  const top = addOrganisation(store, group, group.name, NO_ID)
  for (const region of group.regions) {
    const area = addOrganisation(store, group, region.name, top.id)
    for (const plan of region.projects) {
      addProject(store, plan, addOrganisation(store, group, `${plan.name}项目部`, area.id), area)
    }
  }
}

function addOrganisation(
  store: Store,
  group: GroupPlan,
  name: string,
  parentid: string,
  type: OrgType = OrgType.owner,
): Organisation {
  // `iscompany` is true for groups, firms and regions, but false for project offices, whose parent
  // is a region. Firms carry the group's id in `TopOrgID` too, which `projectsOfOrganisation`
  // needs to find their projects.
  return store.table(organisations).put({
    id: organisationId(group.name, name),
    name,
    parentid,
    TopOrgID: organisationId(group.name, group.name),
    OrgType: type,
    iscompany: [NO_ID, organisationId(group.name, group.name)].includes(parentid),
    createtime,
  })
}

function addProject(store: Store, plan: ProjectPlan, office: Organisation, region: Organisation): void {
  const ProID = sampleId(`project ${plan.name}`)
  // A project without a parent names itself as its parent.
  const project = store.table(projects).put({
    ProID,
    ProName: plan.name,
    ParentProID: plan.parent ? sampleId(`project ${plan.parent}`) : ProID,
    ParentProName: plan.parent ?? plan.name,
    SaleName: plan.saleName,
    OrgID: office.id,
    AreaOrgID: region.id,
    AreaOrgName: region.name,
    RegionOrgID: region.id,
    TopOrgID: region.TopOrgID,
    BuildStatus: plan.stage,
  })
  addProjectBuildings(store, project, plan)
}

function addFirms(store: Store, group: GroupPlan): void {
  for (const firm of group.firms) {
    const { id: OrgID } = addOrganisation(store, group, firm.name, NO_ID, firm.type)
    for (const name of firm.projects) {
      // Must be built from the same text as in `addProject`, or the firm's row points to no
      // project.
      const ProID = sampleId(`project ${name}`)
      store.table(contractors).put({
        ContractorsID: sampleId(`contractor ${ProID} ${OrgID}`),
        ContractorsName: firm.name,
        OrgID,
        ProID,
        OrgType: firm.type,
      })
    }
  }
}

/** Adds a region whose only project has no buildings and no records yet. */
export function addRegionWithNewProject(store: Store): void {
  const [group] = groupPlans
  const region = addOrganisation(store, group!, '华南区域', organisationId(group!.name, group!.name))
  const plan = { name: '望海苑', saleName: '', stage: '1', sections: 0, buildings: 0, floors: 0, units: 0, rooms: 0 }
  addProject(store, plan, addOrganisation(store, group!, `${plan.name}项目部`, region.id), region)
}

/** Adds a project of about 100,000 rooms to the first region, to measure the speed of large projects. */
export function addLargeProject(store: Store): void {
  const [group] = groupPlans
  const region = store.table(organisations).get(organisationId(group!.name, group!.regions[0]!.name))
  if (!region) throw new Error('The sample company has no region')
  // Heights vary from 49 to 51 floors, 2,501 in all; with 4 × 10 rooms on each, that makes 100,040
  // rooms.
  const plan = {
    name: '万象新城',
    saleName: '',
    stage: '2',
    sections: 5,
    buildings: 50,
    floors: 49,
    units: 4,
    rooms: 10,
  }
  // A repeated call finds the project by its name and adds nothing.
  if (store.table(projects).where({ ProName: plan.name }).length) return
  store.change(() => addProject(store, plan, addOrganisation(store, group!, `${plan.name}项目部`, region.id), region))
}
