import { type MenuSetting, shell } from '@shell'
import type { UserRecord } from '@/app/permissions'
import { hasPage, pageTitleOf } from '@/router/files'
import type { QueryValue } from '@/utils/addresses'

type TileColor = 'icon-blue' | 'icon-green' | 'icon-yellow'

export interface MenuEntry {
  name: string
  link: string
  query?: Record<string, QueryValue>
  /** The route of the form for a new record. The round add button offers it. */
  quicLink?: string
  /** The authority code that the user needs for this entry. */
  code: string
  icon: string
  bgColor: TileColor
}

export interface MenuGroup {
  title: string
  entries: MenuEntry[]
}

export type QuickAddEntry = Pick<MenuEntry, 'name' | 'icon' | 'bgColor'> & { quicLink: string }

type Row = [name: string, link: string, code: string, icon: string, bgColor: TileColor, quicLink?: string]

const table: Record<string, Row[]> = {
  质量安全: [
    ['日常检查', 'fieldInspection', '800102', 'icon-richangjiancha', 'icon-blue', 'checkProblemAdd'],
    ['专项检查', 'inspectionBatchList', '800108', 'icon-zhuanxiangjiancha', 'icon-green', 'inspectionBatchAdd'],
    ['工序验收', 'acceptanceIndex', '800104', 'icon-gongxuyanshou', 'icon-blue', 'selectTree'],
    ['一桩一验', 'pileFoundation', '800114', 'icon-yizhuangyiyan', 'icon-yellow'],
    ['桩基记录', 'pilingApply', '800118', 'icon-zhuangjijilu', 'icon-yellow'],
    ['材料封样', 'materialAcceptanceSampleList', '800111', 'icon-cailiaofengyang', 'icon-blue'],
    ['材料验收', 'materialAcceptanceList', '800105', 'icon-cailiaoyanshou', 'icon-yellow'],
    ['实测实量', 'measuredRealQuantityIndex', '800103', 'icon-shiceshiliang', 'icon-yellow', 'selectQuantityParts'],
  ],
  进度管理: [
    ['进度计划', 'progressManagement', '800106', 'icon-jindujihua', 'icon-green'],
    ['形象进度', 'imageProgress', '800107', 'icon-xingxiangjindu', 'icon-blue'],
    ['视频监控', 'videoMonitorYSY', '800122', 'icon-shipinjiankong', 'icon-blue'],
  ],
  项目信息: [
    ['项目团队', 'peopleSelect', '800137', 'icon-xiangmutuandui', 'icon-blue'],
    ['文档管理', 'documentManagement', '800136', 'icon-wendangguanli', 'icon-blue'],
    ['一户一档', 'ahomeA', '800132', 'icon-yihuyidang', 'icon-blue'],
    ['工作统计', 'workloadCount', '800139', 'icon-gongzuotongji', 'icon-blue'],
    ['信息填报', 'collectionIndex', '800148', 'icon-xinxitianbao', 'icon-yellow'],
  ],
  线上学堂: [
    ['我的学习', 'schoolmyCourse', '800301', 'icon-wodexuexi', 'icon-blue'],
    ['我的考试', 'schoolMyExam', '800302', 'icon-wodekaoshi', 'icon-green'],
  ],
  其他应用: [
    ['设计巡检', 'designInspectionBatch', '800119', 'icon-shejixunjian', 'icon-yellow'],
    ['区域排名', 'dsLookBoard', '800127', 'icon-quyupaiming', 'icon-green'],
  ],
  防疫管理: [
    ['日常检测', 'dailyCheckIndex', '800401', 'icon-richangjiance', 'icon-yellow'],
    ['防疫物资', 'epmIndex', '800402', 'icon-fangyiwuzi', 'icon-blue'],
    ['日常消杀', 'dailyDisinfectionIndex', '800403', 'icon-richangxiaosha', 'icon-green'],
    ['到岗情况', 'inWorkProject', '800134', 'icon-warning', 'icon-green'],
  ],
}

export const cameraQuickAddEntry: QuickAddEntry = {
  name: 'APP相机',
  quicLink: 'photos',
  icon: 'icon-xiangji1',
  bgColor: 'icon-green',
}

const rowEntry = ([name, link, code, icon, bgColor, quicLink]: Row): MenuEntry => ({
  name,
  link,
  code,
  icon,
  bgColor,
  quicLink,
})

function addedEntry({ route, query = {}, right, name, icon }: MenuSetting, user: UserRecord): MenuEntry {
  const userFields: Record<string, unknown> = { ...user.OrgModel, ...user }
  const values = Object.entries(query).map(
    ([key, value]) => [key, typeof value === 'object' ? (userFields[value.user] as QueryValue) : value] as const,
  )
  return {
    name: name ?? (pageTitleOf(route) || route),
    link: route,
    query: Object.fromEntries(values),
    code: right,
    icon: icon ?? 'icon-menu',
    bgColor: 'icon-blue',
  }
}

/** The menu entries that the user has a right to. Groups without any are left out. */
export function createMenuForUser(user: UserRecord | null): MenuGroup[] {
  if (!user) return []
  const codes = new Set(user.AuthList?.map(({ AuthorityCode }) => String(AuthorityCode)))
  const added = (shell.settings.menu ?? []).filter(({ route }) => hasPage(route))
  const titles = new Set([...Object.keys(table), ...added.map(({ group }) => group)])
  return [...titles].flatMap((title) => {
    const own = (table[title] ?? []).map(rowEntry)
    const further = added.filter(({ group }) => group === title).map((setting) => addedEntry(setting, user))
    const entries = [...own, ...further].filter(({ code }) => codes.has(code))
    return entries.length ? [{ title, entries }] : []
  })
}

export const quickAddEntriesOf = (menu: readonly MenuGroup[]): QuickAddEntry[] => [
  ...menu
    .flatMap(({ entries }) => entries)
    .filter((entry): entry is MenuEntry & QuickAddEntry => Boolean(entry.quicLink)),
  cameraQuickAddEntry,
]
