import type {
  MeasureDetail,
  MeasureItem,
  MeasureModel,
  MeasuringParty,
} from '../../src/services/measuredQuantity/records'
import {
  MEASURED_BY_FLOOR,
  isOutOfTolerance,
  ONE_VALUE_PER_POINT,
  passRate,
  pooledPassRate,
} from '../../src/services/measuredQuantity/rules'
import { groupBy } from '../../src/utils/lists'
import { buildings, floors, type Room, sampleId, NO_ID } from '../company/records'
import { measureChildItems, measureItems, plannedPoints } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, timeWithSlashes } from '../times'
import { measuredPoints, measurements } from '../work/measuredQuantity'
import { concretedAt, pickWork, roomsWithWork, storeysTogether } from './parts/growth'
import { Chance, fillPast, laterThan, type Person, type Site, sitesOf, workTimes } from './parts/sites'

/** The points on a plan at which all sub-items are measured, in percent of its size. */
const spots = [
  [14, 22],
  [38, 20],
  [62, 24],
  [86, 21],
  [20, 74],
  [50, 78],
  [80, 73],
].map(([x, y]) => ({ x: x!, y: y! }))

type Head = MeasureModel & { MeasureID: string }

const subItemsOf = (store: Store, ParentID: string) => store.table(measureItems).where({ ParentID })
const childItemsOf = (store: Store, { MeasureItemID }: MeasureItem) =>
  store.table(measureChildItems).where({ MeasureItemID })

/**
 * Adds values for a sub-item at all points of the plan. Returns how many there are, and how many are out of tolerance.
 */
function addPoints(store: Store, head: Head, item: Readonly<MeasureItem>, chance: Chance) {
  const parts = childItemsOf(store, item)
  const entries = spots.flatMap((spot, index) => {
    const own = item.MeasurementMethod === ONE_VALUE_PER_POINT ? [parts[index % parts.length]!] : parts
    const values = own.map((part) => {
      const { LowerLimit, UpperLimit } = part
      const num = LowerLimit + Math.round((UpperLimit - LowerLimit) * 10.6 * chance.next()) / 10
      return { part, num, isOut: isOutOfTolerance(num, part) }
    })
    const Status = values.some(({ isOut }) => isOut) ? 2 : 1
    return values.map((value) => ({ ...value, left: spot.x, top: spot.y, Status }))
  })
  const { MeasureID, ProID, BuildingID, BuildingUnitID, FloorID, FloorName, RoomID, RoomName } = head
  for (const { MeasureChildItemID, MeasureChildItemName } of parts) {
    const own = entries.filter(({ part }) => part.MeasureChildItemID === MeasureChildItemID)
    store.table(measuredPoints).put({
      ID: sampleId(`${MeasureID} ${MeasureChildItemID}`),
      MeasureID,
      ProjectID: ProID,
      BuildingID,
      BuildingUnitID,
      FloorID,
      FloorName,
      RoomID,
      RoomName,
      MeasureItemID: item.MeasureItemID,
      MeasureItemName: item.MeasureItemName,
      MeasureChildItemID,
      MeasureChildItemName,
      Total: own.length,
      Burst: own.filter(({ isOut }) => isOut).length,
      Average: own.reduce((sum, { num }) => sum + num, 0) / own.length,
      PointsJson: JSON.stringify(
        own.map(({ num, left, top, Status }) => ({ num, MeasureChildItemID, left, top, Status })),
      ),
    })
  }
  return { Total: entries.length, Burst: entries.filter(({ isOut }) => isOut).length }
}

interface Visit {
  site: Site
  room: Readonly<Room>
  item: Readonly<MeasureItem>
  party: MeasuringParty
  measurer: Person
  time: number
  /** The measurement counts for all units of the building. */
  isForAll?: boolean
}

function addMeasurement(store: Store, { site, room, item, party, measurer, time, isForAll }: Visit, chance: Chance) {
  const { ProID, ProName } = site.project
  const { BuildingID, BuildingName, FloorID, FloorName, UnitName } = room
  const { MeasureItemID, MeasureItemName } = item
  const BuildingUnitID = isForAll ? NO_ID : room.BuildingUnitID
  const [RoomID, RoomName] = item.MeasureMode === MEASURED_BY_FLOOR ? [NO_ID, null] : [room.RoomID, room.RoomName]
  // Adds no second record for the same place, item and party.
  const MeasureID = sampleId(['measurement', BuildingUnitID, FloorID, RoomID, MeasureItemID, party].join(' '))
  if (store.table(measurements).get(MeasureID)) return
  const head = {
    MeasureID,
    ProID,
    ProName,
    BuildingID,
    BuildingName,
    BuildingUnitID,
    BuildingUnitName: isForAll ? null : UnitName || null,
    FloorID,
    FloorName,
    RoomID,
    RoomName,
    MeasureItemID,
    MeasureItemName,
    CheckObj: party,
    Description: '',
    CreaterID: measurer.ID,
    UpdateName: measurer.UserName,
    CreateTime: timeWithSlashes(time),
    UpdateTime: timeWithSlashes(time),
    PassRate: null,
  }
  const details = subItemsOf(store, MeasureItemID).map(
    (line): MeasureDetail & { MeasureDetailID: string; MeasureID: string } => {
      const typed = { Total: 10 + chance.below(11), Burst: chance.below(3) }
      // The owner's people enter values at points of the plan, if the sub-item has such values.
      const counts = party === 3 && childItemsOf(store, line).length ? addPoints(store, head, line, chance) : typed
      return {
        MeasureDetailID: sampleId(`${MeasureID} ${line.MeasureItemID}`),
        MeasureID,
        MeasureItemID: line.MeasureItemID,
        MeasureItemName: line.MeasureItemName,
        ...counts,
        PassRate: passRate(counts),
      }
    },
  )
  store.table(measurements).put({
    MeasureID,
    ProID,
    MeasureDetailList: details,
    ImgFileList: [],
    MeasureModel: { ...head, PassRate: pooledPassRate(details) },
  })
}

type Place = Pick<Visit, 'site' | 'room' | 'item'>

/** Adds the contractor's measurement of a place, and often later ones by the supervisor and the owner. */
export function addVisits(store: Store, place: Place, time: number, chance: Chance) {
  const { site } = place
  const parties = [
    [1, site.builders, 1],
    [2, site.supervisors, 0.7],
    [3, site.engineers, 0.5],
  ] as const
  for (const [party, people, share] of parties) {
    if (chance.next() > share) continue
    const later = party === 1 ? time : laterThan(time, party * DAY, chance)
    addMeasurement(store, { ...place, party, measurer: chance.pick(people), time: later }, chance)
  }
}

/** Adds measurements of the floors whose concrete is finished, six days after it. */
function addStructure(store: Store, site: Site, item: Readonly<MeasureItem>, chance: Chance) {
  const units = groupBy(site.rooms, ({ BuildingID, BuildingUnitID }) => `${BuildingID} ${BuildingUnitID}`)
  const { ProName } = site.project
  for (const rooms of units.values()) {
    const together = storeysTogether(ProName, store.table(buildings).get(rooms[0]!.BuildingID)!)
    for (const room of new Map(rooms.map((each) => [each.FloorID, each])).values()) {
      const storey = Number(room.FloorName)
      const time = concretedAt(ProName, room, storey) + 6 * DAY
      if (time < Date.now() && storey % together === 0) addVisits(store, { site, room, item }, time, chance)
    }
  }
}

function addRandom(store: Store, site: Site, items: readonly MeasureItem[], time: number, chance: Chance) {
  const found = pickWork(site, items, ({ MeasureItemName }) => MeasureItemName, time, chance)
  if (found) addVisits(store, { site, room: found.room, item: found.work }, time, chance)
}

function planPoints(store: Store, { project: { ProID } }: Site) {
  const plans = new Set(
    store
      .table(floors)
      .where({ ProjectID: ProID })
      .flatMap(({ FloorName, ProjectPicID }) => (FloorName === '-1' || ProjectPicID === NO_ID ? [] : ProjectPicID)),
  )
  const items = new Set(
    store
      .table(measureChildItems)
      .all()
      .map(({ MeasureItemID }) => MeasureItemID),
  )
  for (const ProjectPicID of plans) {
    for (const CheckItemID of items) {
      store.table(plannedPoints).put({
        ID: sampleId(`${ProjectPicID} ${CheckItemID}`),
        ProID,
        ProjectPicID,
        CheckItemID,
        PointsJson: JSON.stringify(spots),
      })
    }
  }
}

/** Adds the measurements of two years, and the points at which phones expect values. */
export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    planPoints(store, site)
    const [item, ...items] = store.table(measureItems).where({ Level: 1 })
    for (const time of workTimes(site, chance)) addRandom(store, site, items, time, chance)
    if (!item) continue
    addStructure(store, site, item, chance)
    const room = roomsWithWork(site, item.MeasureItemName, Date.now()).findLast(
      ({ BuildingUnitID }) => BuildingUnitID !== NO_ID,
    )
    const [measurer] = site.supervisors
    if (!room || !measurer) continue
    addMeasurement(store, { site, room, item, party: 2, measurer, time: Date.now() - 3 * DAY, isForAll: true }, chance)
  }
  const finishes = store.table(measureItems).where({ Level: 1 }).slice(1)
  fillPast(store, (site, time, luck) => addRandom(store, site, finishes, time, luck))
}
