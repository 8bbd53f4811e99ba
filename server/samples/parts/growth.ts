import type { Building } from '../../company/records'
import { DAY, HOUR, startOfDay } from '../../times'
import { type Chance, type Site } from './sites'

/**
 * How many weeks ago the basement of each building was concreted, by project and number of the building. Since then, it
 * has grown by a storey a week. Other buildings haven't been begun.
 */
const AGES: Record<string, number[]> = {
  滨江澜庭: [10, 13, 12, 6, 24, 110, 7, 10],
  云栖华府: [5, 8, 22, 110],
  湖畔中心: [22, 110],
  锦城里: [8, 10, 6, 20, 110],
  山语江湾: [6, 16, 110],
  北辰雅苑: [8, 20, 110],
}

/**
 * From which to which day after its concrete a storey gets each work: the names of process items, check items and
 * measured items. After "交付", the owners have their homes.
 */
const WORKS: [first: number, last: number, names: string][] = [
  [-6, 0, '剪力墙钢筋绑扎 钢筋间距 钢筋保护层 钢筋连接'],
  [-3, 0, '模板安装'],
  [-2, 0, '线管预埋 套管预埋'],
  [0, 28, '混凝土浇筑 混凝土结构 混凝土外观 外观质量 截面尺寸 施工缝 模板拆除'],
  [0, 40, '临边 临边防护 洞口防护 外架 脚手板 卸料平台 施工电梯 电缆 动火作业 消防器材 材料堆放'],
  [25, 50, '二次结构砌筑 砌筑工程 墙体砌筑 构造柱'],
  [35, 70, '外窗塞缝 外窗防水 外窗 门窗安装'],
  [38, 70, '给水管试压 排水通球 管道安装 地漏 空调孔洞 配电箱'],
  [42, 70, '墙面基层 抹灰工程 空鼓开裂'],
  [45, 70, '卫生间防水第一遍'],
  [52, 90, '卫生间防水第二遍 卫生间防水 卫生间'],
  [52, 560, '地面找平'],
  [60, 560, '墙砖铺贴 墙砖 墙面饰面砖'],
  [75, 560, '地砖铺贴 地砖 室内地面'],
  [90, 560, '乳胶漆 木地板 户内门 铝合金窗'],
  [560, Infinity, '交付'],
]

const periods = new Map(
  WORKS.flatMap(([first, last, names]) => names.split(' ').map((name) => [name, { first, last }])),
)

const periodOf = (work: string) => periods.get(work) ?? { first: Infinity, last: Infinity }

/** When a storey was or will be concreted, in ms. Storey 0 is the basement. The newest ones were concreted yesterday. */
export function concretedAt(ProName: string, { BuildingName }: Pick<Building, 'BuildingName'>, storey: number): number {
  const age = AGES[ProName]?.[Number.parseInt(BuildingName, 10) - 1] ?? -Infinity
  return startOfDay(Date.now(), { days: -1 }) + 9 * HOUR - (age - storey) * 7 * DAY
}

/** When a work begins on a storey that is concreted at this time, in ms. Infinity if storeys don't get it. */
export const workBeginsAt = (work: string, concreted: number) => concreted + periodOf(work).first * DAY

export const isHandedOver = (ProName: string, building: Building) =>
  workBeginsAt('交付', concretedAt(ProName, building, building.FloorCount)) < Date.now()

/**
 * How many storeys of a building share an acceptance or a measurement: more than one where it has its full height. This
 * keeps the samples small.
 */
export const storeysTogether = (ProName: string, building: Building) =>
  concretedAt(ProName, building, building.FloorCount) < Date.now() ? 3 : 1

type SiteRoom = Site['rooms'][number]

/** Whether this work was being done on the room's storey at this time. */
function isWorkedOn({ project: { ProName } }: Site, room: SiteRoom, work: string, time: number) {
  const { first, last } = periodOf(work)
  const days = (time - concretedAt(ProName, room, Number(room.FloorName))) / DAY
  return days >= first && days < last
}

/** The rooms of a site on whose storeys this work was being done at this time. */
export const roomsWithWork = (site: Site, work: string, time: number) =>
  site.rooms.filter((room) => isWorkedOn(site, room, work, time))

/** Picks one of `works` and a room where it was being done at this time. Null if there is hardly any such room. */
export function pickWork<Work>(
  site: Site,
  works: readonly Work[],
  nameOf: (work: Work) => string,
  time: number,
  chance: Chance,
): { work: Work; room: SiteRoom } | null {
  for (let tries = 0; tries < 1000; tries++) {
    const [work, room] = [chance.pick(works), chance.pick(site.rooms)]
    if (isWorkedOn(site, room, nameOf(work), time)) return { work, room }
  }
  return null
}
