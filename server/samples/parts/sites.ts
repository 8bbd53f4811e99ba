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
  NO_ID,
} from '../../company/records'
import type { Store } from '../../store/store'
import { HOUR, DAY, timeWithSlashes, startOfDay } from '../../times'

export interface Person {
  ID: string
  UserName: string
  OrgID: string
  OrgName: string
}

/** Random numbers that are the same on every machine. */
export class Chance {
  constructor(private state = 20260101) {}

  /** Returns a number from 0 to 1. */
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

/** A project with the rooms and people that its sample records refer to. */
export interface Site {
  project: Readonly<Project>
  rooms: Readonly<Room>[]
  engineers: Person[]
  /** People of the group who inspect the site. */
  inspectors: Person[]
  supervisors: Person[]
  builders: Person[]
  /** People of the subcontractors. */
  trades: Person[]
}

function firmPeople(store: Store, ProID: string, type: OrgType): Person[] {
  return store
    .table(participants)
    .where({ ProID, OrgType: type })
    .map(({ AccountID: ID, ParticipantsName: UserName, OrgID, OrgName }) => ({ ID, UserName, OrgID, OrgName }))
}

/** The people of some of the owner's organisations. `names`: the names of these organisations by their ids. */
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

/** The people of the project office and of its region. */
const engineersOf = (store: Store, { OrgID, RegionOrgID, ProName, AreaOrgName }: Project) =>
  ownerPeople(store, { [OrgID]: `${ProName}项目部`, [RegionOrgID]: AreaOrgName })

const inspectorsOf = (store: Store, { TopOrgID }: Project) =>
  ownerPeople(store, { [TopOrgID]: store.table(organisations).get(TopOrgID)?.name ?? '' })

/** All projects that have rooms, with their people. */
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

/** The person with this mobile number, or the first of `people` if the number belongs to none of them. */
export function byMobile(store: Store, people: readonly Person[], Mobile: string): Person | undefined {
  const wanted = store.table(accounts).where({ Mobile })[0]?.ID
  return people.find(({ ID }) => ID === wanted) ?? people[0]
}

const WEEKS = 10

/** Random times on the working days of the last ten weeks, oldest first. Larger sites get more of them. */
export function* workTimes(site: Site, chance: Chance): Generator<number> {
  const today = startOfDay(Date.now())
  const monday = today - ((new Date(today + DAY / 2).getUTCDay() + 6) % 7) * DAY
  const perDay = Math.min(0.9, 0.3 + site.rooms.length / 800)
  for (let day = -7 * WEEKS; day < 7; day++) {
    const time = monday + day * DAY + 8 * HOUR + chance.next() * 9 * HOUR
    if ((day + 7 * WEEKS) % 7 < 6 && chance.next() < perDay && time < Date.now() - HOUR) yield time
  }
}

/** Random times in each month from two years to three months ago. */
export function* pastTimes(chance: Chance, perMonth = 4): Generator<number> {
  for (let month = 24; month > 2; month--) {
    for (let number = 0; number < perMonth; number++) {
      yield startOfDay(Date.now(), { months: -month, day: 1 + chance.below(28) }) + (8 + chance.next() * 9) * HOUR
    }
  }
}

/** A random time up to `most` ms after `time`, but not in the future. */
export const laterThan = (time: number, most: number, chance: Chance) =>
  time + (0.1 + 0.9 * chance.next()) * Math.min(most, Date.now() - time)

export const endOfDay = (time: number) => `${timeWithSlashes(time).slice(0, 10)} 23:59:59`

/** The fields of a problem that say where it is. */
export function placeOf(room: Readonly<Room>) {
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = room
  const unit = BuildingUnitID === NO_ID ? {} : { BuildingUnitID, BuildingUnitName: UnitName }
  return { BuildingID, BuildingName, ...unit, FloorID, FloorName, RoomID, RoomName }
}

/** Calls `make` for each site at random working times of the last ten weeks. */
export function fillSites(store: Store, make: (site: Site, time: number, chance: Chance) => void): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) for (const time of workTimes(site, chance)) make(site, time, chance)
}

/** Calls `make` for each site at random times from two years to three months ago. */
export function fillPast(store: Store, make: (site: Site, time: number, chance: Chance) => void): void {
  const chance = new Chance(20240101)
  for (const site of sitesOf(store)) for (const time of pastTimes(chance)) make(site, time, chance)
}
