/*
 * Works out measuring pass rates by building, floor, room and measure item. Each exported function
 * starts from the measurements that have points, narrows them to a place and hands them to
 * ratesOf, which makes one row for each party with a rate. The figures by building and by measure
 * item first go through heldRecords, so that records of the whole building do not compete with
 * those of a unit. The replies for places also carry the places themselves, including those
 * without any rate.
 */
import {
  MEASURED_BY_FLOOR,
  recordsOfUnitOrBuilding,
  MEASURING_PARTY_IDS,
  pooledPassRate,
} from '../../src/services/measuredQuantity/rules'
import { groupBy } from '../../src/utils/lists'
import { throwRefusal, Reply, type SignedCall } from '../action'
import { buildings, buildingUnits, floors, rooms, sections, NO_ID } from '../company/records'
import { measureItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { findMeasurementsWithPoints, type Measurement } from '../work/measuredQuantity'

interface Wish {
  MeasureItemID: string
  ProjectID?: string | null
  PrimaryContractRangeID?: string | null
  BuildingID?: string
  BuildingUnitID?: string | null
  FloorID?: string
}

type Call = SignedCall<Wish>

const isByFloor = ({ content, store }: Call) =>
  store.table(measureItems).get(content.MeasureItemID)?.MeasureMode === MEASURED_BY_FLOOR

const recordsIn = ({ content: { MeasureItemID }, store }: Call, BuildingID: string | undefined) =>
  findMeasurementsWithPoints(store).filter(
    ({ MeasureModel: model }) => model.BuildingID === BuildingID && model.MeasureItemID === MeasureItemID,
  )

/** The pass rate of each party in a place. Leaves out parties that measured nothing there. */
function ratesOf<Place extends object>(place: Place, records: readonly Measurement[]) {
  // flatMap turns a returned object into one row and an empty array into none, so a null rate
  // drops the party. Within a place, rows follow the order of MEASURING_PARTY_IDS.
  return MEASURING_PARTY_IDS.flatMap((CheckObj) => {
    const own = records.filter(({ MeasureModel }) => MeasureModel.CheckObj === CheckObj)
    const PassRate = pooledPassRate(own.flatMap(({ MeasureDetailList }) => MeasureDetailList))
    return PassRate === null ? [] : { ...place, CheckObj, PassRate }
  })
}

const byIndex = (one: { ObjIndex: number }, other: { ObjIndex: number }) => one.ObjIndex - other.ObjIndex

/**
 * The party is part of the key. Without it, one party's record for a unit could displace another
 * party's record for the whole building.
 */
const placeOf = ({ MeasureModel: { FloorID, RoomID, CheckObj } }: Measurement) => `${FloorID} ${RoomID} ${CheckObj}`

/**
 * The records that count for the units of a building. Records of the whole building only count for units without
 * records of their own.
 */
function heldRecords(store: Store, BuildingID: string, records: readonly Measurement[]): Measurement[] {
  const divided = store
    .table(buildingUnits)
    .where({ BuildingID })
    .map(({ BuildingUnitID }) => BuildingUnitID)
  // An undivided building gets NO_ID as its single unit. With an empty list the loop below would
  // hold no records at all.
  const units = divided.length ? divided : [NO_ID]
  const held = [...groupBy(records, placeOf).values()].flatMap((ofPlace) => {
    // Lifts the unit to the top level for the rule and keeps the original record beside it, so
    // that the same object comes back out.
    const heads = ofPlace.map((record) => ({ record, BuildingUnitID: record.MeasureModel.BuildingUnitID }))
    return units.flatMap((unit) => recordsOfUnitOrBuilding(heads, unit).map(({ record }) => record))
  })
  // A record of the whole building comes back once for each unit that falls back on it. If units
  // A, B and C share a place and only A has its own record, the building's record comes back
  // twice, for B and C. The set keeps it once, so its points are not counted double.
  return [...new Set(held)]
}

export function passRatesByBuilding(call: Call): Reply {
  const {
    store,
    content: { ProjectID, PrimaryContractRangeID },
  } = call
  // With neither ID no building passes the filter, so the reply is empty instead of covering the
  // whole store. With both IDs a building must match both.
  const shown = store
    .table(buildings)
    .all()
    .filter(
      (building) =>
        building.FloorCount > 0 &&
        (ProjectID || PrimaryContractRangeID) &&
        (!ProjectID || building.ProjectID === ProjectID) &&
        (!PrimaryContractRangeID || building.PrimaryContractRangeID === PrimaryContractRangeID),
    )
    .sort(byIndex)
  const rates = shown.flatMap(({ BuildingID }) =>
    ratesOf({ BuildingID }, heldRecords(store, BuildingID, recordsIn(call, BuildingID))),
  )
  return new Reply({ PostContent: rates, Callback: shown })
}

/**
 * The pass rates of a unit on each floor. For items that are measured by floor, adds the rates of measurements for the
 * whole building.
 */
export function passRatesByFloor(call: Call): Reply {
  const {
    store,
    content: { BuildingID = '', BuildingUnitID },
  } = call
  const unit = BuildingUnitID || NO_ID
  // The set avoids duplicate rows: when no unit was asked for, unit is already NO_ID and both
  // entries fall together. Unlike in heldRecords, rates for the whole building stand beside those
  // of the unit here and do not replace them.
  const units = new Set(isByFloor(call) ? [unit, NO_ID] : [unit])
  const records = recordsIn(call, BuildingID)
  const shown = [...store.table(floors).where({ BuildingID })].sort(byIndex)
  const rates = shown.flatMap(({ FloorID }) =>
    Array.from(units, (id) =>
      ratesOf(
        { FloorID, BuildingUnitID: id },
        records.filter(({ MeasureModel: model }) => model.FloorID === FloorID && model.BuildingUnitID === id),
      ),
    ).flat(),
  )
  return new Reply({ PostContent: rates, Callback: shown })
}

export function passRatesByRoom(call: Call): Reply {
  const {
    store,
    content: { BuildingID, FloorID = '' },
  } = call
  const records = recordsIn(call, BuildingID)
  const shown = store.table(rooms).where({ FloorID })
  // The unit in each row comes from the room's own record, not from the measurements.
  const rates = shown.flatMap(({ RoomID, BuildingUnitID }) =>
    ratesOf(
      { RoomID, BuildingUnitID },
      records.filter(({ MeasureModel }) => MeasureModel.RoomID === RoomID),
    ),
  )
  return new Reply({ PostContent: rates, Callback: shown })
}

/** The pass rates of each measure item in a section. */
export function passRatesByMeasureItem({
  store,
  content: { PrimaryContractRangeID },
}: SignedCall<Pick<Wish, 'PrimaryContractRangeID'>>) {
  const { PrimaryContractRangeID: id } =
    store.table(sections).get(PrimaryContractRangeID ?? '') ?? throwRefusal('您不在此项目中')
  const own = new Set(
    store
      .table(buildings)
      .where({ PrimaryContractRangeID: id })
      .map(({ BuildingID }) => BuildingID),
  )
  const records = findMeasurementsWithPoints(store).filter(({ MeasureModel }) => own.has(MeasureModel.BuildingID))
  return [...groupBy(records, ({ MeasureModel }) => MeasureModel.MeasureItemID)].flatMap(([MeasureItemID, ofItem]) => {
    // heldRecords looks up the units of a single building, so the records of an item are split by
    // building first and pooled again afterwards.
    const held = [...groupBy(ofItem, ({ MeasureModel }) => MeasureModel.BuildingID)].flatMap(([building, inBuilding]) =>
      heldRecords(store, building, inBuilding),
    )
    return ratesOf({ MeasureItemID, MeasureItemName: ofItem[0]!.MeasureModel.MeasureItemName }, held)
  })
}
