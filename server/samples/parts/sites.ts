import {
  accounts,
  memberships,
  organisations,
  OrgType,
  participants,
  type Project,
  projects,
  type Room,
  rooms,
  zeroId,
} from '../../company/records'
import type { Store } from '../../store/store'
import { timeWithSlashes, startOfDay } from '../../times'

export const HOUR = 60 * 60 * 1000
export const DAY = 24 * HOUR

export interface Person {
  ID: string
  UserName: string
  OrgID: string
  OrgName: string
}

/** Chance that falls alike on every machine. */
export class Chance {
  constructor(private state = 20260101) {}

  /** From 0 up to 1. */
  next(): number {
    this.state = (this.state * 48271) % 2147483647
    return this.state / 2147483647
  }
  below = (count: number) => Math.floor(this.next() * count)
  pick<T>(list: readonly T[]): T {
    const item = list[this.below(list.length)]
    if (item === undefined) throw new Error('The sample company has nothing to pick from')
    return item
  }
}

/** A project with what its records name. */
export interface Site {
  project: Readonly<Project>
  rooms: Readonly<Room>[]
  engineers: Person[]
  /** From the group, who inspect the site. */
  inspectors: Person[]
  supervisors: Person[]
  builders: Person[]
  /** Of the subcontractors. */
  trades: Person[]
}

function firmPeople(store: Store, ProID: string, type: OrgType): Person[] {
  return store
    .table(participants)
    .where({ ProID, OrgType: type })
    .map(({ AccountID: ID, ParticipantsName: UserName, OrgID, OrgName }) => ({ ID, UserName, OrgID, OrgName }))
}

/** The owner's people of these organisations, by name. */
const ownerPeople = (store: Store, names: Record<string, string>): Person[] =>
  store
    .table(memberships)
    .all()
    .filter((member) => member.OrgID in names && member.role !== 'recordClerk')
    .map(({ AccountID, OrgID }) => ({
      ID: AccountID,
      UserName: store.table(accounts).get(AccountID)?.UserName ?? '',
      OrgID,
      OrgName: names[OrgID] ?? '',
    }))

/** The project's own, and now and then a manager of the region. */
const engineersOf = (store: Store, { OrgID, RegionOrgID, ProName, AreaOrgName }: Project) =>
  ownerPeople(store, { [OrgID]: `${ProName}项目部`, [RegionOrgID]: AreaOrgName })

const inspectorsOf = (store: Store, { TopOrgID }: Project) =>
  ownerPeople(store, { [TopOrgID]: store.table(organisations).get(TopOrgID)?.name ?? '' })

/** Where people build. */
export const sitesOf = (store: Store): Site[] =>
  store
    .table(projects)
    .all()
    .map((project) => ({
      project,
      rooms: store.table(rooms).where({ ProjectID: project.ProID }),
      engineers: engineersOf(store, project),
      inspectors: inspectorsOf(store, project),
      supervisors: firmPeople(store, project.ProID, OrgType.supervisor),
      builders: firmPeople(store, project.ProID, OrgType.mainContractor),
      trades: firmPeople(store, project.ProID, OrgType.subcontractor),
    }))
    .filter((site) => site.rooms.length)

/** Somebody with a sample account where he works on the site, else the first of them. */
export function byMobile(store: Store, people: readonly Person[], Mobile: string): Person | undefined {
  const wanted = store.table(accounts).where({ Mobile })[0]?.ID
  return people.find(({ ID }) => ID === wanted) ?? people[0]
}

const WEEKS = 10

/** Moments of the working days in the weeks before now, the oldest first; the larger the site, the more. */
export function* workTimes(site: Site, chance: Chance): Generator<number> {
  const today = startOfDay(Date.now())
  const monday = today - ((new Date(today + DAY / 2).getUTCDay() + 6) % 7) * DAY
  const perDay = Math.min(0.9, 0.3 + site.rooms.length / 800)
  for (let day = -7 * WEEKS; day < 7; day++) {
    const time = monday + day * DAY + 8 * HOUR + chance.next() * 9 * HOUR
    if ((day + 7 * WEEKS) % 7 < 6 && chance.next() < perDay && time < Date.now() - HOUR) yield time
  }
}

/** A month of the past in which no site worked, counted back from now. */
const REST = 7

/** A moment at which the sites worked: that one, or one a month earlier. */
export function beforeRest(time: number): number {
  const [start, end] = [REST, REST - 1].map((months) => startOfDay(Date.now(), { months: -months, day: 1 })) as [
    number,
    number,
  ]
  return time >= start && time < end ? time - 31 * DAY : time
}

/** Some moments of each month in the two years before those weeks. */
export function* pastTimes(chance: Chance, perMonth = 4): Generator<number> {
  for (let month = 24; month > 2; month--) {
    if (month === REST) continue
    for (let number = 0; number < perMonth; number++) {
      yield startOfDay(Date.now(), { months: -month, day: 1 + chance.below(28) }) + (8 + chance.next() * 9) * HOUR
    }
  }
}

/** Up to so much later, but not in the future. */
export const laterThan = (time: number, most: number, chance: Chance) =>
  time + (0.1 + 0.9 * chance.next()) * Math.min(most, Date.now() - time)

export const endOfDay = (time: number) => `${timeWithSlashes(time).slice(0, 10)} 23:59:59`

export function placeOf(site: Site, chance: Chance) {
  const room = chance.pick(site.rooms)
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = room
  const unit = BuildingUnitID === zeroId ? {} : { BuildingUnitID, BuildingUnitName: UnitName }
  return { BuildingID, BuildingName, ...unit, FloorID, FloorName, RoomID, RoomName }
}

/** A record for each moment in the last weeks at which the sites did such work. */
export function fillSites(store: Store, make: (site: Site, time: number, chance: Chance) => void): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) for (const time of workTimes(site, chance)) make(site, time, chance)
}

/** The same for the two years before. */
export function fillPast(store: Store, make: (site: Site, time: number, chance: Chance) => void): void {
  const chance = new Chance(20240101)
  for (const site of sitesOf(store)) for (const time of pastTimes(chance)) make(site, time, chance)
}
