import type { Building, Room } from '../../company/records'
import { DAY, type Site } from './sites'

const WEEK = 7 * DAY

/**
 * How many weeks ago each building's basement was concreted, by project and number of the building. Since then, the
 * building has grown by a storey a week. The last building of each project is handed over, the one before it gets its
 * finishes.
 */
const GROWTH: Record<string, number[]> = {
  滨江澜庭: [10, 12, 11, 6, 52, 120, 7, 10],
  云栖华府: [5, 8, 52, 120],
  湖畔中心: [52, 120],
  锦城里: [6, 8, 4, 52, 120],
  山语江湾: [4, 52, 120],
  北辰雅苑: [7, 52, 120],
}

/** The building's number in `GROWTH`; 0 if it hasn't been begun. */
export const growthOf = (ProName: string, { BuildingName }: Pick<Building, 'BuildingName'>) =>
  GROWTH[ProName]?.[Number.parseInt(BuildingName, 10) - 1] ?? 0

/** When a storey was concreted, in ms. Storey 0 is the basement. */
export const concretedAt = (growth: number, storey: number) => Date.now() - (growth - storey) * WEEK

/** In which weeks after its concrete a storey gets a work, by words in the name of the work. */
const TURNS: [words: RegExp, first: number, last: number][] = [
  [/拆除|外观|截面|混凝土|施工缝|临边|洞口|架|脚手|电缆|塔吊|电梯|动火|消防/, 0, 4],
  [/钢筋|模板|预埋/, -1, 0],
  [/砌|构造柱/, 4, 8],
  [/窗/, 7, 11],
  [/抹灰|基层|管道|给水|排水|地漏|空调|配电箱/, 9, 14],
  [/防水|卫生间/, 11, 16],
  [/验房/, 70, 200],
  [/./, 13, 30],
]

/**
 * The rooms of a site whose storey had its turn for a work at this time. If there are none, those of the youngest
 * building in which the work was possible, or else all rooms.
 */
export function roomsInTurn(
  { project: { ProName }, rooms }: Pick<Site, 'project' | 'rooms'>,
  work: string,
  time: number,
): Site['rooms'] {
  const [, first, last] = TURNS.find(([words]) => words.test(work))!
  const weeksOf = (room: Room) => (time - concretedAt(growthOf(ProName, room), Number(room.FloorName))) / WEEK
  const ready = rooms.filter((room) => weeksOf(room) >= first)
  const inTurn = ready.filter((room) => weeksOf(room) <= last)
  if (inTurn.length) return inTurn
  const youngest = Math.min(...ready.map((room) => growthOf(ProName, room)))
  return ready.length ? ready.filter((room) => growthOf(ProName, room) === youngest) : rooms
}
