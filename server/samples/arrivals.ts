import { sampleId, NO_ID } from '../company/records'
import type { Store } from '../store/store'
import { workerArrivals } from '../work/arrivals'
import { Chance, type Person, type Site, sitesOf } from './parts/sites'

const trades: [name: string, planned: number][] = [
  ['木工', 24],
  ['钢筋工', 18],
  ['混凝土工', 12],
  ['架子工', 8],
  ['电工', 6],
]

const shortName = ({ OrgName }: Person) => OrgName.replace('有限公司', '')

/** The numbers of carpenters who are present on the first site, by firm. Tests rely on them. */
const CARPENTERS = [9, 8, 4]

/** Three firms of the site. If it has fewer, the last entry has no name, as for people whose firm is unknown. */
function unitsOf({ builders, trades: subcontractors }: Site) {
  const firms = new Map([...builders, ...subcontractors].map((person) => [person.OrgID, shortName(person)]))
  return [...firms, [NO_ID, ''] as const].slice(0, 3)
}

function addDay(store: Store, site: Site, Day: 0 | 1, isFirst: boolean, chance: Chance): void {
  const { ProID: ProjectID } = site.project
  for (const [ObjIndex, [WorkTypeName, PlansCount]] of trades.entries()) {
    for (const [place, [SubordinateUnitsID, ShortName]] of unitsOf(site).entries()) {
      store.table(workerArrivals).put({
        ArrivalID: sampleId(`arrival ${ProjectID} ${Day} ${WorkTypeName} ${place}`),
        ProjectID,
        Day,
        ObjIndex,
        PlansCount,
        WorkTypeID: sampleId(`trade ${WorkTypeName}`),
        WorkTypeName,
        SubordinateUnitsID,
        ShortName,
        TrueCount: isFirst && !ObjIndex ? CARPENTERS[place]! : chance.below(Math.ceil(PlansCount / 3) + 2),
      })
    }
  }
}

export function fill(store: Store): void {
  const chance = new Chance()
  for (const [place, site] of sitesOf(store).entries())
    for (const Day of [0, 1] as const) addDay(store, site, Day, !place, chance)
}
