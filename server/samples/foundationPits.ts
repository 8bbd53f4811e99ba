import { projects, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { foundationPitSchemes } from '../work/foundationPits'
import { Chance } from './parts/sites'
import { addWaiting } from './parts/waiting'

export function fill(store: Store): void {
  const chance = new Chance()
  for (const { ProID } of store.table(projects).all()) {
    for (const side of ['东侧', '西侧']) {
      store.table(foundationPitSchemes).put({
        FoundationPitSchemeID: sampleId(`pit ${ProID} ${side}`), ProID, FoundationPitSchemeName: `${side}基坑支护监测方案`,
        ObservationState: chance.next() < 0.15 ? 1 : 2,
      })
    }
  }
  addWaiting(store, {
    module: 20, code: 26, title: '基坑监测数据待确认', text: '东侧支护桩顶水平位移累计 18.4 mm', next: ['13800000005'], hours: 15,
  })
}
