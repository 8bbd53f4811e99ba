import { fillSourceHost } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { findPictureCopies } from '@/native/photos/imageCache'
import { groupBy } from '@/utils'
import { HOUSE_PROBLEM_STATUS } from './actions'
import {
  type SqlCondition,
  joinConditions,
  readRowsIfTableExists,
  readHouseProblemRows,
  sqlCondition,
} from './conditions'
import { HOUSE_PROBLEM_TABLE, HOUSE_TRACKING_TABLE } from './plan'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { splitPictureAddresses } from './texts'

export const houseProblemConditionForProject = (ProID: string): SqlCondition =>
  sqlCondition({ Status: HOUSE_PROBLEM_STATUS.OPEN, ProID })

export interface HomePlace {
  BuildingName: string
  RoomName: string
}

export const houseProblemConditionForRooms = (ProID: string, rooms: readonly HomePlace[]): SqlCondition =>
  joinConditions([
    houseProblemConditionForProject(ProID),
    joinConditions(
      Array.from(
        groupBy(rooms, ({ BuildingName }) => BuildingName),
        ([BuildingName, own]) => sqlCondition({ BuildingName, RoomName: own.map(({ RoomName }) => RoomName) }),
      ),
      'OR',
    ),
  ])

/**
 * Selects the open problems in the given buildings. Compares ids and names, because some problems have only the
 * building's name.
 */
export const houseProblemConditionForBuildings = (
  ProID: string,
  buildings: readonly { BuildingID: string; BuildingName: string }[],
): SqlCondition =>
  joinConditions([
    houseProblemConditionForProject(ProID),
    joinConditions(
      [
        sqlCondition({ BuildingID: buildings.map(({ BuildingID }) => BuildingID) }),
        sqlCondition({ BuildingName: buildings.map(({ BuildingName }) => BuildingName) }),
      ],
      'OR',
    ),
  ])

/**
 * Returns the addresses of the problems' plans, and of the photos and authors' portraits in their steps. Some may be
 * empty. Reads only distinct rows: reading tens of thousands would block all views.
 */
export async function readHousePictureAddresses(problems: SqlCondition): Promise<string[]> {
  await DBUtils.sql.updateTableColumns(HOUSE_TRACKING_TABLE, ['Pics', 'AccountHeadImg'])
  const plans = await readHouseProblemRows<Pick<HomeCheckProblemModel, 'ProjectPicUrl'>>(
    'DISTINCT ProjectPicUrl',
    problems,
  )
  const trackings = await readRowsIfTableExists<Pick<HomeProblemTrackingModel, 'Pics' | 'AccountHeadImg'>>(
    HOUSE_TRACKING_TABLE,
    'DISTINCT Pics, AccountHeadImg',
    {
      placeholder: `CheckProblemID IN (SELECT HomeCheckProblemID FROM ${HOUSE_PROBLEM_TABLE} WHERE ${problems.placeholder})`,
      values: problems.values,
    },
  )
  return [
    ...plans.map(({ ProjectPicUrl }) => ProjectPicUrl ?? ''),
    ...trackings.flatMap(({ Pics, AccountHeadImg }) => [
      ...splitPictureAddresses(Pics),
      ...(AccountHeadImg ? [AccountHeadImg] : []),
    ]),
  ]
}

/** Downloads pictures to the phone. Returns how many are still missing. */
export async function downloadHousePictures(
  addresses: readonly string[],
  report: (percent: number) => void,
): Promise<number> {
  const whole = [...new Set(addresses.filter((address) => address.trim()).map((address) => fillSourceHost(address)))]
  await NativeUtil.downloadImg(whole, true, report)
  return whole.length - (await findPictureCopies(whole)).size
}
