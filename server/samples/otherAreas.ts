import { buildings, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { foundationPitSchemes } from '../work/foundationPits'
import { materialAcceptances } from '../work/materialAcceptances'
import { mechanicalEquipment } from '../work/mechanicalEquipment'
import { scheduleItems } from '../work/progressPlans'
import { Chance, DAY, laterThan, type Site, sitesOf, workTimes } from './parts/sites'

const materials = ['HRB400E 螺纹钢 Φ16', 'C35 商品混凝土', '蒸压加气混凝土砌块', 'SBS 改性沥青防水卷材', '镀锌钢管 DN100', '断桥铝合金窗']
const nodes = ['基础完成', '主体结构施工至五层', '主体结构封顶', '砌体工程完成', '外墙保温完成', '室内抹灰完成']
const machines = ['塔式起重机', '施工升降机', '物料提升机']

function addMaterials(store: Store, site: Site, chance: Chance) {
  const { ProID: ProjectID, ProName } = site.project
  for (const time of workTimes(site, chance)) {
    const recipient = chance.pick(site.builders)
    store.table(materialAcceptances).put({
      MaterialAcceptanceID: sampleId(`material ${ProjectID} ${time}`), ProjectID, ProName, Status: 4, IsDeleted: false,
      AcceptanceName: chance.pick(materials), PlanDate: dashTime(time + DAY).slice(0, 10), CreateTime: dashTime(time),
      AcceptanceTime: dashTime(laterThan(time, 3.2 * DAY, chance)), CreaterID: recipient.ID,
      ContractorsName: recipient.OrgName,
      RecipientID: recipient.ID, RecipientName: recipient.UserName, RecipientOrgID: recipient.OrgID,
    })
  }
}

/** A node each month for every building; one in ten is late, and some of those are still open. */
function addPlans(store: Store, { project: { ProID } }: Site, chance: Chance) {
  for (const { BuildingID, BuildingName } of store.table(buildings).where({ ProjectID: ProID })) {
    nodes.forEach((ScheduleItemName, index) => {
      const due = Date.now() + (index - 3.5) * 30 * DAY
      const delay = chance.next() < 0.1 ? 12 : -chance.below(6)
      const done = due + delay * DAY < Date.now() && !(index === 3 && delay > 0)
      store.table(scheduleItems).put({
        ScheduleItemID: sampleId(`node ${BuildingID} ${index}`), ScheduleID: sampleId(`plan ${BuildingID}`), ProID,
        BuildingID, ScheduleName: BuildingName, ScheduleItemName, CompleteTime: dashTime(due), Status: done ? 2 : 1,
        ActualCompleteTime: done ? dashTime(due + delay * DAY) : null,
      })
    })
  }
}

function addPitsAndMachines(store: Store, { project: { ProID, ProName } }: Site, chance: Chance) {
  for (const side of ['东侧', '西侧']) {
    store.table(foundationPitSchemes).put({
      FoundationPitSchemeID: sampleId(`pit ${ProID} ${side}`), ProID, FoundationPitSchemeName: `${side}基坑支护监测方案`,
      ObservationState: chance.next() < 0.15 ? 1 : 2,
    })
  }
  store.table(buildings).where({ ProjectID: ProID }).forEach(({ BuildingName }, index) => {
    store.table(mechanicalEquipment).put({
      MEID: sampleId(`machine ${ProID} ${index}`), ProjectID: ProID, ProjectName: ProName, Position: BuildingName,
      EquipmentNo: `JX-${String(index + 1).padStart(3, '0')}`, ParameterExtName: machines[index % machines.length]!,
      Status: chance.pick([1, 1, 1, 1, 1, 2, 4]),
    })
  })
}

/** Stands for areas that have no forms yet: such an area takes its part out when it comes. */
export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    for (const add of [addMaterials, addPlans, addPitsAndMachines]) add(store, site, chance)
  }
}
