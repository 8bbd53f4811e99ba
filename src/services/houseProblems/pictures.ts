import { fillSourceHost } from '@/app/objectStorage/addresses'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { distinct } from '@/utils'
import { HOUSE_STATUS } from './actions'
import { PROBLEMS, TRACKINGS } from './plan'
import type { HomeCheckProblemModel, HomeProblemTrackingModel } from './records'
import { addressesOf } from './texts'

type Pictured = Pick<HomeCheckProblemModel, 'HomeCheckProblemID' | 'ProjectPicUrl' | 'BuildingName' | 'RoomName'>

const openProblems = (where: object) => DBUtils.sql.select<Pictured>(PROBLEMS, { Status: HOUSE_STATUS.OPEN, ...where })

export const problemsOfProject = (ProID: string) => openProblems({ ProID })

export interface HomePlace {
  BuildingName: string
  RoomName: string
}

export async function problemsOfRooms(ProID: string, rooms: readonly HomePlace[]): Promise<Pictured[]> {
  const nameOf = ({ BuildingName, RoomName }: Pick<Pictured, 'BuildingName' | 'RoomName'>) => JSON.stringify([BuildingName, RoomName])
  const names = new Set(rooms.map(nameOf))
  const found = await openProblems({ ProID, BuildingName: [...new Set(rooms.map(({ BuildingName }) => BuildingName))] })
  return found.filter((problem) => names.has(nameOf(problem)))
}

/** Some problems know their building by its name alone, which buildings of other projects have, too. */
export async function problemsOfBuildings(
  ProID: string, buildings: readonly { BuildingID: string; BuildingName: string }[],
): Promise<Pictured[]> {
  const byId = await openProblems({ ProID, BuildingID: buildings.map(({ BuildingID }) => BuildingID) })
  const byName = await openProblems({ ProID, BuildingName: buildings.map(({ BuildingName }) => BuildingName) })
  return distinct([...byId, ...byName], 'HomeCheckProblemID')
}

/** The plans of the problems, and the photos and people of all that was said to them. */
export async function picturesOf(problems: readonly Pictured[]): Promise<string[]> {
  const CheckProblemID = problems.map(({ HomeCheckProblemID }) => HomeCheckProblemID)
  const trackings = await DBUtils.sql.select<HomeProblemTrackingModel>(TRACKINGS, { CheckProblemID })
  return [
    ...problems.map(({ ProjectPicUrl }) => ProjectPicUrl ?? ''),
    ...trackings.flatMap(({ Pics, AccountHeadImg }) => [...addressesOf(Pics), ...(AccountHeadImg ? [AccountHeadImg] : [])]),
  ]
}

/** Brings pictures to the phone; answers how many of them it doesn't have then. */
export async function fetchHousePictures(addresses: readonly string[], report: (percent: number) => void): Promise<number> {
  const whole = [...new Set(addresses.filter((address) => address.trim()).map((address) => fillSourceHost(address)))]
  await NativeUtil.downloadImg(whole, true, report)
  return whole.length - distinct(await NativeUtil.findImageSource(whole), 'id').length
}
