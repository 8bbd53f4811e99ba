import { fillSourceHost } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { findCopies } from '@/native/photos/imageCache'
import { groupBy } from '@/utils'
import { HOUSE_STATUS } from './actions'
import { type Condition, join, read, readProblems, where } from './conditions'
import { PROBLEMS, TRACKINGS } from './plan'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { addressesOf } from './texts'

export const problemsOfProject = (ProID: string): Condition => where({ Status: HOUSE_STATUS.OPEN, ProID })

export interface HomePlace {
  BuildingName: string
  RoomName: string
}

export const problemsOfRooms = (ProID: string, rooms: readonly HomePlace[]): Condition =>
  join([
    problemsOfProject(ProID),
    join(
      Array.from(
        groupBy(rooms, ({ BuildingName }) => BuildingName),
        ([BuildingName, own]) => where({ BuildingName, RoomName: own.map(({ RoomName }) => RoomName) }),
      ),
      'OR',
    ),
  ])

/** Matches problems by the id or the name of their building: some have only the name. */
export const problemsOfBuildings = (
  ProID: string,
  buildings: readonly { BuildingID: string; BuildingName: string }[],
): Condition =>
  join([
    problemsOfProject(ProID),
    join(
      [
        where({ BuildingID: buildings.map(({ BuildingID }) => BuildingID) }),
        where({ BuildingName: buildings.map(({ BuildingName }) => BuildingName) }),
      ],
      'OR',
    ),
  ])

/**
 * Returns the addresses of the problems' plans, and of the photos and authors' portraits in their steps. Some may be
 * empty. Reads only distinct rows: reading tens of thousands would block all views.
 */
export async function picturesOf(problems: Condition): Promise<string[]> {
  await DBUtils.sql.updateTableColumns(TRACKINGS, ['Pics', 'AccountHeadImg'])
  const plans = await readProblems<Pick<HomeCheckProblemModel, 'ProjectPicUrl'>>('DISTINCT ProjectPicUrl', problems)
  const trackings = await read<Pick<HomeProblemTrackingModel, 'Pics' | 'AccountHeadImg'>>(
    TRACKINGS,
    'DISTINCT Pics, AccountHeadImg',
    {
      placeholder: `CheckProblemID IN (SELECT HomeCheckProblemID FROM ${PROBLEMS} WHERE ${problems.placeholder})`,
      values: problems.values,
    },
  )
  return [
    ...plans.map(({ ProjectPicUrl }) => ProjectPicUrl ?? ''),
    ...trackings.flatMap(({ Pics, AccountHeadImg }) => [
      ...addressesOf(Pics),
      ...(AccountHeadImg ? [AccountHeadImg] : []),
    ]),
  ]
}

/** Downloads pictures to the phone. Returns how many are still missing. */
export async function fetchHousePictures(
  addresses: readonly string[],
  report: (percent: number) => void,
): Promise<number> {
  const whole = [...new Set(addresses.filter((address) => address.trim()).map((address) => fillSourceHost(address)))]
  await NativeUtil.downloadImg(whole, true, report)
  return whole.length - (await findCopies(whole)).size
}
