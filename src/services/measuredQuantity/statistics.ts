import { post, type RequestFields } from '@/app/request'
import { listAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { isRealId, NO_ID } from '@/utils/noId'
import { listMeasures } from './lists'
import { MeasureService } from './measures'
import type { MeasureItem, MeasureModel, MeasuringParty } from './records'
import { passRateTextOfRecord, MEASURING_PARTY_IDS, type PassRateText } from './rules'

export interface MeasuredBuilding {
  BuildingID: string
  BuildingName: string
}

export interface MeasuredFloor {
  FloorID: string
  FloorName: string
}

export interface MeasuredRoom {
  RoomID: string
  RoomName: string
  BuildingUnitID: string
}

interface RateOfParty {
  CheckObj: MeasuringParty
  /** From 0 to 1. */
  PassRate: number | null
  BuildingUnitID?: string
}

/** A building or floor with the pass rates of the three parties, in the order of `MEASURING_PARTY_IDS`. */
export type WithPassRates<Place> = Place & { arr: PassRateText[] }

/** Requests pass rates, and the buildings, floors or rooms to which they belong. */
async function ask<Place, Of>(key: EndpointKey, fields: RequestFields) {
  const { PostContent, Callback } = await post<(RateOfParty & Of)[] | null>(key, fields)
  return { rates: PostContent ?? [], places: (Callback ?? []) as Place[] }
}

const textOf = (row?: RateOfParty): PassRateText => passRateTextOfRecord(row?.PassRate)

/** Prefers the rate of a unit to the rate of the whole building. */
const ownFirst = (rows: readonly RateOfParty[]) =>
  rows.find(({ BuildingUnitID }) => isRealId(BuildingUnitID)) ?? rows[0]

const withRates = <Place, Row extends RateOfParty>(
  places: readonly Place[],
  rates: readonly Row[],
  isOf: (rate: Row, place: Place) => boolean,
  pick: (rows: Row[]) => RateOfParty | undefined,
) =>
  places.map((place): WithPassRates<Place> => {
    const own = rates.filter((rate) => isOf(rate, place))
    return {
      ...place,
      arr: MEASURING_PARTY_IDS.map((party) => textOf(pick(own.filter(({ CheckObj }) => Number(CheckObj) === party)))),
    }
  })

/** Compares the contractor's pass rate with the rate in the row above. Undefined if one of the two is missing. */
export function contractorPassRateTrend(
  { arr: [now = false] }: { arr: readonly PassRateText[] },
  above?: { arr: readonly PassRateText[] },
) {
  const [before = false] = above?.arr ?? []
  if (now === false || before === false) return undefined
  const change = Number(now) - Number(before)
  return change > 0 ? 'up' : change < 0 ? 'down' : 'same'
}

interface OfBuilding {
  BuildingID: string
  MeasureItemID: string
}

type RecordFilter = Partial<Pick<MeasureModel, 'ProID' | 'BuildingID' | 'BuildingUnitID' | 'FloorID' | 'RoomID'>> & {
  MeasureItemID: string
}

const byNumber = (one: MeasuredRoom, other: MeasuredRoom) => Number(one.RoomName) - Number(other.RoomName) || 0

/** Reads pass rates from the server, and the items, units and records that pages show beside them. */
export const MeasureStatisticsService = {
  GetListMeasureItem: async (): Promise<MeasureItem[]> =>
    (await MeasureService.GetListMeasureItem()).filter(({ Level }) => Number(Level) === 1),

  async GetMeasurePassRateBuilding(PostContent: {
    ProjectID: string | null
    PrimaryContractRangeID: string | null
    MeasureItemID: string
  }) {
    const { places, rates } = await ask<MeasuredBuilding, Pick<MeasuredBuilding, 'BuildingID'>>(
      'GetMeasurePassRateBuildingNew',
      { PostContent, Callback: 'CreateTime ASC' },
    )
    return withRates(
      places,
      rates,
      (rate, { BuildingID }) => rate.BuildingID === BuildingID,
      ([first]) => first,
    )
  },

  async GetMeasurePassRateFloor(PostContent: OfBuilding & { BuildingUnitID: string }) {
    const { places, rates } = await ask<MeasuredFloor, Pick<MeasuredFloor, 'FloorID'>>('GetMeasurePassRateFloor', {
      PostContent,
    })
    return { list: withRates(places, rates, (rate, { FloorID }) => rate.FloorID === FloorID, ownFirst) }
  },

  /** `PassRate` of a returned room is its name with its rate, "501(95.12%)", or only its name if it has no rate. */
  async GetMeasurePassRateRoom(PostContent: OfBuilding & { FloorID: string }) {
    const { places, rates } = await ask<MeasuredRoom, Pick<MeasuredRoom, 'RoomID'>>('GetMeasurePassRateRoom', {
      PostContent,
    })
    return places.sort(byNumber).map((room) => {
      const rate = textOf(rates.findLast(({ RoomID }) => RoomID === room.RoomID))
      return {
        ...room,
        BuildingUnitID: room.BuildingUnitID || NO_ID,
        PassRate: rate ? `${room.RoomName}(${rate}%)` : room.RoomName,
      }
    })
  },

  MeasureList: (filter: RecordFilter) => listMeasures(filter),

  BuildingUnitList: listAction<
    { BuildingID: string; IsDeleted: false },
    { BuildingUnitID: string; UnitName: string; ObjIndex: number }
  >('BuildingUnitList'),
}
