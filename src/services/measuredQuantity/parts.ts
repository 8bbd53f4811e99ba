import { DBUtils } from '@/db'
import { type BuildingTab, idOfFloorOrRoom, isTabRoom, type FloorOrRoom } from '@/services/buildingTabs'
import { groupBy } from '@/utils'
import { NO_ID } from '@/utils/noId'
import type { LocalMeasure, MeasureChildItem, MeasureItem, MeasureModel, MeasuringParty } from './records'
import { MEASURED_BY_ROOM, recordsOfUnitOrBuilding, rateText } from './rules'
import { MEASURE_TABLES } from './tables'

export type MeasureRecordPlace = Pick<
  MeasureModel,
  'CheckObj' | 'BuildingID' | 'BuildingUnitID' | 'FloorID' | 'RoomID'
> & {
  MeasureID: string
}

/** Finds which parties have measured an item on the floors, or in the rooms, of one building tab. */
export class MeasuredPlaces {
  private readonly ofBuilding: readonly MeasureRecordPlace[]
  private readonly byPart: Map<string, MeasureRecordPlace[]>

  constructor(
    heads: readonly MeasureRecordPlace[],
    private readonly tab: BuildingTab,
    private readonly byRoom: boolean,
  ) {
    this.ofBuilding = heads.filter(({ BuildingID }) => BuildingID === tab.BuildingID)
    this.byPart = byRoom
      ? groupBy(this.ofBuilding, ({ RoomID }) => RoomID)
      : groupBy(
          this.ofBuilding.filter(({ RoomID }) => RoomID === NO_ID),
          ({ FloorID }) => FloorID,
        )
  }

  /** The highest party that has measured the floor or room: 3 (the owner) before 2 and 1. */
  highestPartyAt(part: FloorOrRoom): MeasuringParty | undefined {
    const known = this.byPart.get(idOfFloorOrRoom(part)) ?? []
    const counted = this.byRoom ? known : recordsOfUnitOrBuilding(known, this.tab.BuildingUnitID)
    return counted.reduce<MeasuringParty | undefined>(
      (best, { CheckObj }) => (!best || CheckObj > best ? CheckObj : best),
      undefined,
    )
  }

  /** The share of floors or rooms that a party has measured, such as "33.33%". */
  coverage(party: MeasuringParty): string {
    const { BuildingUnitID: unit, floors } = this.tab
    const own = this.ofBuilding.filter(
      ({ CheckObj, BuildingUnitID }) =>
        Number(CheckObj) === party && (BuildingUnitID === unit || (!this.byRoom && BuildingUnitID === NO_ID)),
    )
    const measured = new Set(own.map(({ FloorID }) => FloorID))
    const count = this.byRoom ? own.length : floors.filter(({ FloorID }) => measured.has(FloorID)).length
    const all = this.byRoom ? floors.reduce((sum, { children }) => sum + children.length, 0) : floors.length
    return count && all ? `${rateText(count / all)}%` : '0%'
  }

  /** The party's record of a floor or room. The party continues this record instead of beginning another. */
  recordOf(part: FloorOrRoom, party: MeasuringParty): MeasureRecordPlace | undefined {
    const own = (this.byPart.get(idOfFloorOrRoom(part)) ?? []).filter(({ CheckObj }) => Number(CheckObj) === party)
    const { BuildingUnitID: unit } = this.tab
    return this.byRoom
      ? own.find(({ BuildingUnitID }) => BuildingUnitID === unit)
      : recordsOfUnitOrBuilding(own, unit)[0]
  }
}

/** Turns a floor or room of a tab into the object that the forms expect. */
export function toChosenMeasurePlace(part: FloorOrRoom, tab: BuildingTab) {
  const floor = tab.floors.find(({ FloorID }) => FloorID === part.FloorID)!
  const { BuildingID, BuildingName, BuildingUnitID, FloorID, FloorName, UnitName, ProjectPicID, FloorImg } = floor
  return {
    BuildingID,
    BuildingName,
    BuildingUnitID,
    FloorID,
    FloorName,
    UnitName,
    // A room is measured on its floor's plan.
    ProjectPicID,
    FloorImg,
    RoomID: isTabRoom(part) ? part.RoomID : NO_ID,
    RoomName: isTabRoom(part) ? part.RoomName : null,
  }
}

export type ChosenMeasurePlace = ReturnType<typeof toChosenMeasurePlace>

/** The place and item that the user has chosen to measure, as the chooser page passes them to the forms. */
export interface MeasureSelection {
  selectRoomArr: ChosenMeasurePlace
  selectMeasureItem: MeasureItem
  saveLocalTime?: string | number
  MeasureID?: string
}

export const readMeasureDrafts = () => DBUtils.sql.select<LocalMeasure>(MEASURE_TABLES.LOCAL).catch(() => [])

/** Returns the last draft or waiting record for a place and an item, of any party. */
export const findMeasureDraft = (
  drafts: readonly LocalMeasure[],
  { FloorID, RoomID, BuildingUnitID }: ChosenMeasurePlace,
  item: string,
) =>
  drafts.findLast(
    ({ MeasureModel: model }) =>
      model?.FloorID === FloorID &&
      model.RoomID === RoomID &&
      model.BuildingUnitID === BuildingUnitID &&
      model.MeasureItemID === item,
  )

/** Ids of the items that can be measured on a plan. */
export async function readIdsOfItemsMeasuredOnPlan(): Promise<Set<string>> {
  const children = await DBUtils.sql.select<MeasureChildItem>(MEASURE_TABLES.CHILD_ITEMS).catch(() => [])
  const measured = new Set(children.map(({ MeasureItemID }) => MeasureItemID))
  const subItems = await DBUtils.sql.select<MeasureItem>(MEASURE_TABLES.ITEMS, { Level: 2 }).catch(() => [])
  return new Set(subItems.filter(({ MeasureItemID }) => measured.has(MeasureItemID)).map(({ ParentID }) => ParentID))
}

export const isMeasuredByRoom = (item: Pick<MeasureItem, 'MeasureMode'>) =>
  Number(item.MeasureMode) === MEASURED_BY_ROOM
