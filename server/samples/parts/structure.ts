import {
  ACCEPTANCE_STATUS,
  ACCEPTANCE_TYPE_BY_FLOOR,
  ACCEPTANCE_TYPE_BY_ROOM,
  ACCEPTANCE_LOG_TYPE,
} from '../../../src/services/processAcceptance/rules'
import { groupBy } from '../../../src/utils/lists'
import {
  type Building,
  buildings,
  type Floor,
  floors,
  type Project,
  type Room,
  rooms,
  sampleId,
  NO_ID,
} from '../../company/records'
import { processItems } from '../../dictionaries/records'
import type { Store } from '../../store/store'
import { timeWithSlashes } from '../../times'
import { processAcceptances } from '../../work/processAcceptances'
import { coverOf, photographed } from './acceptancePhotos'
import { acceptanceModel, hasAcceptance, rowsOf } from './acceptances'
import { concretedAt, growthOf } from './growth'
import { beforeRest, Chance, DAY, HOUR, type Person, type Site, sitesOf } from './sites'

type Item = ReturnType<typeof itemNamed>

const itemNamed = (store: Store, ProcessAcceptanceItemName: string) =>
  store.table(processItems).where({ ProcessAcceptanceItemName })[0]!

interface Work {
  item: Item
  people: [applicant: Person, acceptor: Person]
  /** The time of the application, in ms. `hours`: the time until its decision. */
  time: number
  hours: number
  /** The number of photos at each point of the process item. */
  photos: number
}

/** Adds a passed acceptance for a floor or for some of its rooms. */
function addPassed(store: Store, project: Project, floor: Floor, at: readonly Partial<Room>[], work: Work) {
  const {
    item,
    people: [applicant, acceptor],
    time,
    hours,
    photos,
  } = work
  const { BuildingName } = store.table(buildings).get(floor.BuildingID)!
  const ProcessAcceptanceID = sampleId(
    `passed ${floor.FloorID} ${at[0]!.BuildingUnitID} ${item.ProcessAcceptanceItemID}`,
  )
  const { row, log } = rowsOf(ProcessAcceptanceID)
  const [declared, decided] = [timeWithSlashes(time), timeWithSlashes(time + hours * HOUR)]
  const places = at.map(({ UnitName, RoomName }) =>
    [BuildingName, UnitName, RoomName ?? `${floor.FloorName === '-1' ? '地下1' : floor.FloorName}层`]
      .filter(Boolean)
      .join('-'),
  )
  const points = photographed(store, {
    ProcessAcceptanceID,
    item,
    person: applicant,
    CreateTime: declared,
    photos,
    first: floor.ObjIndex * 5,
  })
  store.table(processAcceptances).put({
    ProcessAcceptanceID,
    ProID: project.ProID,
    ProcessAcceptanceModel: acceptanceModel({
      ProcessAcceptanceID,
      project,
      item,
      people: [applicant, acceptor],
      Status: ACCEPTANCE_STATUS.PASSED,
      PositionStr: places.join('，'),
      ImgUrl: coverOf(points),
      declared,
      ended: decided,
    }),
    ProcessAcceptanceAaccountList: [{ ...row('acceptor'), AccountID: acceptor.ID, AccountType: 1 }],
    ProcessAcceptanceSiteList: at.map(
      ({ BuildingUnitID = NO_ID, UnitName = null, RoomID = null, RoomName = null }, place) => ({
        ...row(`site ${place}`),
        BuildingID: floor.BuildingID,
        BuildingName,
        BuildingUnitID,
        UnitName: UnitName || null,
        FloorID: floor.FloorID,
        FloorName: floor.FloorName,
        RoomID,
        RoomName,
        IsDeleted: false,
      }),
    ),
    ProcessAcceptanceSiteLog: [
      log(ACCEPTANCE_LOG_TYPE.APPLIED, applicant, declared),
      log(ACCEPTANCE_LOG_TYPE.PASSED, acceptor, decided),
    ],
    ProcessAcceptancePointList: points,
  })
}

/** Process items whose acceptances follow the growth of a building. `finishedAcceptances.ts` leaves them out. */
export const STRUCTURE_ITEMS = ['混凝土浇筑', '模板安装', '外窗塞缝'] as const

/**
 * Adds the acceptances of a building that grows by one floor a week. The formwork is one floor ahead of the concrete,
 * the windows are seven floors behind.
 */
function addBuilding(store: Store, site: Site, building: Building, number: number, chance: Chance) {
  const { BuildingID } = building
  const storeys = store
    .table(floors)
    .where({ BuildingID })
    .filter(({ FloorName }) => FloorName !== '屋面')
  const roomsOf = groupBy(store.table(rooms).where({ BuildingID }), ({ BuildingUnitID }) => BuildingUnitID)
  const growth = growthOf(site.project.ProName, building)
  const [concrete, formwork, windows] = STRUCTURE_ITEMS
  const steps = [
    [concrete, growth, 2],
    [formwork, growth && growth + 1, 1],
    [windows, Math.max(0, growth - 7), 1],
  ] as const
  for (const [name, height, photos] of steps) {
    const item = itemNamed(store, name)
    const isByFloor = item.ProcessAcceptanceType === ACCEPTANCE_TYPE_BY_FLOOR
    for (const [BuildingUnitID, ofUnit] of roomsOf) {
      storeys.slice(0, height).forEach((floor, level) => {
        const own = ofUnit.filter(({ FloorID }) => FloorID === floor.FloorID)
        const at = isByFloor ? [{ BuildingUnitID, UnitName: ofUnit[0]!.UnitName }] : own
        if (!at.length) return
        const work: Work = {
          item,
          people: [chance.pick(site.builders), chance.pick(site.supervisors)],
          photos: number ? 1 : photos,
          time: beforeRest(concretedAt(height, level)),
          hours: chance.next() < 0.85 ? 3 + chance.below(28) : 40,
        }
        const { ProID } = site.project
        const open = at.filter(
          ({ RoomID }: Partial<Room>) =>
            !hasAcceptance(store, item, { ProID, BuildingUnitID, FloorID: floor.FloorID, RoomID: RoomID ?? null }),
        )
        if (open.length) addPassed(store, site.project, floor, open, work)
      })
    }
  }
}

/** Adds acceptances of the structure for all buildings, or only for those in `names`. */
export function addStructures(store: Store, names?: readonly string[]): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    store
      .table(buildings)
      .where({ ProjectID: site.project.ProID })
      .filter(({ BuildingName }) => !names || names.includes(BuildingName))
      .forEach((building, number) => addBuilding(store, site, building, number, chance))
  }
}

/**
 * For each room that waits for its acceptance, accepts all other rooms of its unit on this floor. So it completes the
 * floor.
 */
export function addNeighbours(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    const waiting = store
      .table(processAcceptances)
      .where({ ProID: site.project.ProID })
      .filter(({ ProcessAcceptanceModel: { Status } }) => Status === ACCEPTANCE_STATUS.WAITING)
    for (const {
      ProcessAcceptanceModel: { ProcessAcceptanceItemID },
      ProcessAcceptanceSiteList: [place],
    } of waiting) {
      const item = store.table(processItems).get(ProcessAcceptanceItemID)!
      if (item.ProcessAcceptanceType !== ACCEPTANCE_TYPE_BY_ROOM) continue
      const floor = store.table(floors).get(place!.FloorID!)!
      const beside = store
        .table(rooms)
        .where({ FloorID: floor.FloorID })
        .filter(({ BuildingUnitID, RoomID }) => BuildingUnitID === place!.BuildingUnitID && RoomID !== place!.RoomID)
      if (beside.length) {
        addPassed(store, site.project, floor, beside, {
          item,
          people: [chance.pick(site.builders), chance.pick(site.supervisors)],
          photos: 1,
          time: Date.now() - 5 * DAY,
          hours: 6,
        })
      }
    }
  }
}
