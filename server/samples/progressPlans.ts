import { buildings, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { scheduleItems } from '../work/progressPlans'
import { Chance, DAY, type Site, sitesOf } from './parts/sites'
import { addWaiting } from './parts/waiting'

const nodes = ['基础完成', '主体结构施工至五层', '主体结构封顶', '砌体工程完成', '外墙保温完成', '室内抹灰完成']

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

export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) addPlans(store, site, chance)
  addWaiting(store, {
    module: 21, code: 53, title: '进度节点即将到期', text: '4#楼 主体结构封顶，计划 3 天后完成', next: ['13800000001', '13800000003'],
    hours: 12,
  })
}
