import { TRACK } from '../../src/services/materialAcceptance/rules'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { addDelivery, materialClasses } from './parts/materials'
import { DAY, fillPast, HOUR } from './parts/sites'

/** Batches of the past two years; one in twelve had to leave, and one in four was the owner's own. */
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
        { kind: TRACK.ARRIVED, by: recipient, time: arrived },
        { kind: TRACK.FIRST_PASSED, by: supervisor, time: checked },
        { kind: hasPassed ? TRACK.PASSED : TRACK.FAILED_EXIT, by: acceptor, time: decided },
      ],
      fields: {
        Status: hasPassed ? 4 : 7,
        AcceptanceTime: dashTime(decided),
        SupplyCategoryType: chance.next() < 0.25 ? 1 : 2,
      },
    })
  })
}
