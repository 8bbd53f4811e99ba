import {
  ACCEPTANCE_LOG_TYPE,
  ACCEPTANCE_STATUS,
  ACCEPTANCE_TYPE_BY_FLOOR,
} from '../../../src/services/processAcceptance/rules'
import { type Building, buildings, floors, type Room, sampleId } from '../../company/records'
import { type ProcessAcceptanceItem, processItems } from '../../dictionaries/records'
import type { Store } from '../../store/store'
import { HOUR, startOfDay, timeWithSlashes } from '../../times'
import { processAcceptances } from '../../work/processAcceptances'
import { coverOf, photographed } from './acceptancePhotos'
import { acceptanceModel, rowsOf } from './acceptances'
import { concretedAt, storeysTogether, workBeginsAt } from './growth'
import { Chance, type Site, sitesOf } from './sites'

/** The hours from an application to its decision. More than 36 are late. */
const HOURS = [2, 3, 5, 6, 24, 26, 29, 48]

type Place = Pick<Room, 'BuildingUnitID' | 'UnitName' | 'FloorID' | 'FloorName'> & {
  RoomID?: string
  RoomName?: string
}

const placeKey = (
  item: string,
  { FloorID, BuildingUnitID, RoomID }: Pick<Place, 'FloorID' | 'BuildingUnitID' | 'RoomID'>,
) => [item, FloorID, BuildingUnitID, RoomID].join(' ')

const textOf = (BuildingName: string, { UnitName, FloorName, RoomName }: Place) =>
  [BuildingName, UnitName, RoomName ?? (FloorName === '-1' ? '地下1层' : `${FloorName}层`)].filter(Boolean).join('-')

function addPassed(
  store: Store,
  { project, builders, supervisors }: Site,
  { BuildingID, BuildingName }: Building,
  item: ProcessAcceptanceItem,
  places: readonly Place[],
  time: number,
  chance: Chance,
) {
  const { ProID } = project
  const [applicant, acceptor] = [chance.pick(builders), chance.pick(supervisors)]
  const declared = timeWithSlashes(time)
  const ended = timeWithSlashes(time + chance.pick(HOURS) * HOUR)
  const ProcessAcceptanceID = sampleId(`passed ${item.ProcessAcceptanceItemID} ${places[0]!.FloorID}`)
  const { row, log } = rowsOf(ProcessAcceptanceID)
  const points = photographed(store, {
    ProcessAcceptanceID,
    item,
    person: applicant,
    CreateTime: declared,
    photos: 1,
    first: Math.abs(Number(places[0]!.FloorName)) * 2,
  })
  store.table(processAcceptances).put({
    ProcessAcceptanceID,
    ProID,
    ProcessAcceptanceModel: acceptanceModel({
      ProcessAcceptanceID,
      project,
      item,
      people: [applicant, acceptor],
      Status: ACCEPTANCE_STATUS.PASSED,
      PositionStr: places.map((place) => textOf(BuildingName, place)).join('，'),
      ImgUrl: coverOf(points),
      declared,
      ended,
    }),
    ProcessAcceptanceAaccountList: [{ ...row('acceptor'), AccountID: acceptor.ID, AccountType: 1 }],
    ProcessAcceptanceSiteList: places.map(
      ({ BuildingUnitID, UnitName, FloorID, FloorName, RoomID = null, RoomName = null }, index) => ({
        // There are thousands of these rows: hashing a name for each id would take too long.
        ID: `${ProcessAcceptanceID.slice(0, -3)}${100 + index}`,
        ProcessAcceptanceID,
        BuildingID,
        BuildingName,
        BuildingUnitID,
        UnitName: UnitName || null,
        FloorID,
        FloorName,
        RoomID,
        RoomName,
        IsDeleted: false,
      }),
    ),
    ProcessAcceptanceSiteLog: [
      log(ACCEPTANCE_LOG_TYPE.APPLIED, applicant, declared),
      log(ACCEPTANCE_LOG_TYPE.PASSED, acceptor, ended),
    ],
    ProcessAcceptancePointList: points,
  })
}

/** The places of acceptances that exist already. Void ones don't count. */
const takenPlaces = (store: Store) =>
  new Set(
    store
      .table(processAcceptances)
      .all()
      .filter(({ ProcessAcceptanceModel: { Status } }) => Status !== ACCEPTANCE_STATUS.VOID)
      .flatMap(({ ProcessAcceptanceModel: { ProcessAcceptanceItemID }, ProcessAcceptanceSiteList }) =>
        ProcessAcceptanceSiteList.map((site) => placeKey(ProcessAcceptanceItemID, site as Place)),
      ),
  )

function addBuilding(store: Store, site: Site, building: Building, taken: ReadonlySet<string>, chance: Chance) {
  const { BuildingID } = building
  const { ProName } = site.project
  const rooms = site.rooms.filter((room) => room.BuildingID === BuildingID)
  const units = [...new Map(rooms.map((room) => [room.BuildingUnitID, room])).values()]
  const storeys = store.table(floors).where({ BuildingID })
  const together = storeysTogether(ProName, building)
  // Later applications may still wait for their decision.
  const newest = startOfDay(Date.now(), { days: -3 })
  for (let lowest = 0; lowest < storeys.length; lowest += together) {
    const own = storeys.slice(lowest, lowest + together)
    const concreted = concretedAt(ProName, building, own.at(-1)!.ObjIndex)
    for (const item of store.table(processItems).all()) {
      const time = workBeginsAt(item.ProcessAcceptanceItemName, concreted)
      if (time > newest) continue
      const places = own
        .flatMap(({ FloorID, FloorName }): Place[] =>
          item.ProcessAcceptanceType === ACCEPTANCE_TYPE_BY_FLOOR
            ? units.map(({ BuildingUnitID, UnitName }) => ({ BuildingUnitID, UnitName, FloorID, FloorName }))
            : rooms.filter((room) => room.FloorID === FloorID),
        )
        .filter((place) => !taken.has(placeKey(item.ProcessAcceptanceItemID, place)))
      if (places.length) addPassed(store, site, building, item, places, time, chance)
    }
  }
}

/**
 * Adds the acceptances that buildings have passed while they grew: each storey for each process item. Leaves out places
 * with another acceptance. `names`: only these buildings.
 */
export function addPassedAcceptances(store: Store, names?: readonly string[]): void {
  const chance = new Chance()
  const taken = takenPlaces(store)
  for (const site of sitesOf(store)) {
    for (const building of store.table(buildings).where({ ProjectID: site.project.ProID })) {
      if (!names || names.includes(building.BuildingName)) addBuilding(store, site, building, taken, chance)
    }
  }
}
