import { MATERIAL_TRACK_TYPE } from '../../src/services/materialAcceptance/rules'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes } from '../times'
import { addDelivery, type MaterialClass, materialClasses } from './parts/materials'
import { type Chance, fillSites, laterThan, type Site, sitesOf } from './parts/sites'

function addAccepted(store: Store, material: MaterialClass, site: Site, time: number, chance: Chance) {
  const [recipient, supervisor, acceptor] = [
    chance.pick(site.builders),
    chance.pick(site.supervisors),
    chance.pick(site.engineers),
  ]
  const accepted = laterThan(time, 3.2 * DAY, chance)
  const step = (part: number) => time + (accepted - time) * part
  addDelivery(store, {
    key: `material ${site.project.ProID} ${time}`,
    site,
    time,
    material,
    recipient,
    supervisor,
    acceptor,
    steps: [
      { kind: MATERIAL_TRACK_TYPE.ARRIVED, by: recipient, time: step(0.5) },
      { kind: MATERIAL_TRACK_TYPE.FIRST_PASSED, by: supervisor, time: step(0.8) },
      { kind: MATERIAL_TRACK_TYPE.PASSED, by: acceptor, time: accepted },
    ],
    // On every fourth day, the deliveries are supplied by the owner (`SupplyCategoryType` 1).
    fields: {
      Status: 4,
      AcceptanceTime: timeWithDashes(accepted),
      SupplyCategoryType: Math.floor(time / DAY) % 4 ? 2 : 1,
    },
  })
}

/** Adds accepted deliveries of the last ten weeks. */
export function fill(store: Store): void {
  const classes = materialClasses(store)
  fillSites(store, (site, time, chance) => addAccepted(store, chance.pick(classes), site, time, chance))
}

/** Adds 20,000 applications to the first site. The newest one has 200 lines. */
export function fillMany(store: Store): void {
  const [site] = sitesOf(store)
  const [recipient, supervisor, acceptor] = [site?.builders[0], site?.supervisors[0], site?.engineers[0]]
  if (!site || !recipient || !supervisor || !acceptor) return
  const classes = materialClasses(store)
  for (let number = 0; number < 20_000; number++) {
    const material = classes[number % classes.length]!
    const lines = number
      ? material.texts
      : Array.from({ length: 200 }, (_, line) => ({ ...material.texts[0]!, model: `Φ${line + 6}` }))
    addDelivery(store, {
      key: `material number ${number}`,
      site,
      time: Date.now() - (number * HOUR) / 4,
      material: { ...material, texts: lines },
      recipient,
      supervisor,
      acceptor,
      steps: [],
    })
  }
}
