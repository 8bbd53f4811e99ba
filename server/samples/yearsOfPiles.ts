import type { Store } from '../store/store'
import { incContracts } from '../work/contracts'
import { pileDrawings } from '../work/piles'
import { Chance, pastTimes, sitesOf } from './parts/sites'
import { addPile } from './piles'
import { addDeclaration, COUNT } from './pilingDeclarations'

const A_MONTH = 4

/** Adds the piles of two years to all sites but the first. The piles of each month are declared together. */
export function fill(store: Store): void {
  const chance = new Chance(20240102)
  for (const site of sitesOf(store).slice(1)) {
    const [contract] = store
      .table(incContracts)
      .where({ ProID: site.project.ProID, HavePilingImg: true, IsPiling: true })
    if (!contract) continue
    const { IncContractID, PartyBID } = contract
    const drawings = store.table(pileDrawings).where({ IncContractID }).slice(0, 3)
    const people = [
      site.builders.findLast(({ OrgID }) => OrgID === PartyBID),
      site.supervisors.at(-1),
      site.engineers.at(-1),
    ].flatMap((person) => person ?? [])
    const [who] = people
    if (!who || people.length < 3 || !drawings.length) continue
    // Uses the drawings in another order than `piles.ts`, so that no pile covers an earlier one.
    const old = [...pastTimes(chance, A_MONTH)]
      .sort((one, other) => one - other)
      .map((time, place) =>
        addPile(store, { drawing: drawings[(place + 1) % drawings.length]!, site, who }, 100 + place, time),
      )
    for (let month = 0; month < old.length / A_MONTH; month++) {
      addDeclaration(store, contract, old.slice(month * A_MONTH, (month + 1) * A_MONTH), people, COUNT + 1 + month)
    }
  }
}
