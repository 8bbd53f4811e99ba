import { buildings, projects, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { mechanicalEquipment } from '../work/mechanicalEquipment'
import { Chance } from './parts/sites'

const machines = ['塔式起重机', '施工升降机', '物料提升机']

export function fill(store: Store): void {
  const chance = new Chance()
  for (const { ProID, ProName } of store.table(projects).all()) {
    store.table(buildings).where({ ProjectID: ProID }).forEach(({ BuildingName }, index) => {
      store.table(mechanicalEquipment).put({
        MEID: sampleId(`machine ${ProID} ${index}`), ProjectID: ProID, ProjectName: ProName, Position: BuildingName,
        EquipmentNo: `JX-${String(index + 1).padStart(3, '0')}`, ParameterExtName: machines[index % machines.length]!,
        Status: chance.pick([1, 1, 1, 1, 1, 2, 4]),
      })
    })
  }
}
