import { MATERIAL_TRACK_TYPE } from '../../src/services/materialAcceptance/rules'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes } from '../times'
import { addDelivery, materialClasses } from './parts/materials'
import { fillPast } from './parts/sites'

/**
 * Adds deliveries of the past two years. One in twelve had to leave the site, and one in four was supplied by the
 * owner.
 */
export function fill(store: Store): void {
  const classes = materialClasses(store)
  fillPast(store, (site, time, chance) => {
    const [recipient, supervisor, acceptor] = [
      chance.pick(site.builders),
      chance.pick(site.supervisors),
      chance.pick(site.engineers),
    ]
    const arrived = time + (8 + 20 * chance.next()) * HOUR
    const checked = arrived + (1 + 5 * chance.next()) * HOUR
    const decided = checked + 2 * chance.next() * DAY
    const hasPassed = chance.next() > 1 / 12
    addDelivery(store, {
      key: `past material ${site.project.ProID} ${time}`,
      site,
      time,
      material: chance.pick(classes),
      recipient,
      supervisor,
      acceptor,
      steps: [
        { kind: MATERIAL_TRACK_TYPE.ARRIVED, by: recipient, time: arrived },
        { kind: MATERIAL_TRACK_TYPE.FIRST_PASSED, by: supervisor, time: checked },
        { kind: hasPassed ? MATERIAL_TRACK_TYPE.PASSED : MATERIAL_TRACK_TYPE.FAILED_EXIT, by: acceptor, time: decided },
      ],
      fields: {
        Status: hasPassed ? 4 : 7,
        AcceptanceTime: timeWithDashes(decided),
        SupplyCategoryType: chance.next() < 0.25 ? 1 : 2,
      },
    })
  })
}
