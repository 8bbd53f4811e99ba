import { sampleId } from '../company/records'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { materialAcceptances } from '../work/materialAcceptances'
import { type Chance, DAY, fillSites, laterThan, type Site } from './parts/sites'
import { addWaiting } from './parts/waiting'

const materials = ['HRB400E 螺纹钢 Φ16', 'C35 商品混凝土', '蒸压加气混凝土砌块', 'SBS 改性沥青防水卷材', '镀锌钢管 DN100', '断桥铝合金窗']

function addMaterial(store: Store, site: Site, time: number, chance: Chance) {
  const { ProID: ProjectID, ProName } = site.project
  const recipient = chance.pick(site.builders)
  store.table(materialAcceptances).put({
    MaterialAcceptanceID: sampleId(`material ${ProjectID} ${time}`), ProjectID, ProName, Status: 4, IsDeleted: false,
    AcceptanceName: chance.pick(materials), PlanDate: dashTime(time + DAY).slice(0, 10), CreateTime: dashTime(time),
    AcceptanceTime: dashTime(laterThan(time, 3.2 * DAY, chance)), CreaterID: recipient.ID,
    ContractorsName: recipient.OrgName,
    RecipientID: recipient.ID, RecipientName: recipient.UserName, RecipientOrgID: recipient.OrgID,
  })
}

export function fill(store: Store): void {
  fillSites(store, (...work) => addMaterial(store, ...work))
  addWaiting(store, {
    module: 3, code: 10, title: '材料已进场，请验收', text: 'HRB400E 螺纹钢 Φ16，32 吨', next: ['13800000001', '13800000002'], hours: 9,
  })
}
