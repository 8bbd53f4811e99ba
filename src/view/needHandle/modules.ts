type Tile = [icon: string, color: 'icon-blue' | 'icon-green' | 'icon-yellow' | 'icon-grey']

/** The icon and colour of a task, by the code of its module. */
const tiles: Partial<Record<number, Tile>> = {
  1: ['icon-richangjiancha', 'icon-blue'],
  2: ['icon-gongxuyanshou', 'icon-blue'],
  3: ['icon-cailiaoyanshou', 'icon-yellow'],
  4: ['icon-sifanggoutong', 'icon-blue'],
  5: ['icon-xianchangqianzheng', 'icon-green'],
  6: ['icon-xianchangqianzheng', 'icon-green'],
  7: ['icon-chanzhifukuan', 'icon-yellow'],
  8: ['icon-zhuangjijilu', 'icon-yellow'],
  9: ['icon-hetongjiesuan', 'icon-blue'],
  10: ['icon-shejibiangeng', 'icon-blue'],
  11: ['icon-shejibiangeng', 'icon-blue'],
  12: ['icon-richangjiancha', 'icon-blue'],
  13: ['icon-sifanggoutong', 'icon-blue'],
  14: ['icon-zhuanxiangjiancha', 'icon-green'],
  15: ['icon-kefuzhuanban', 'icon-green'],
  18: ['icon-shejixunjian', 'icon-yellow'],
  19: ['icon-xinxitianbao', 'icon-yellow'],
  20: ['icon-zhihu', 'icon-blue'],
  21: ['icon-jindujihua', 'icon-green'],
  22: ['icon-jixie2', 'icon-yellow'],
}

export function iconOfTaskModule(module: number) {
  const [icon, color] = tiles[module] ?? ['icon-help', 'icon-grey']
  return { icon, color }
}

export const taskModuleFilters: readonly { text: string; codes: readonly number[] | null }[] = [
  { text: '全部', codes: null },
  { text: '工序验收', codes: [2] },
  { text: '材料验收', codes: [3] },
  { text: '检查问题', codes: [1] },
  { text: '桩基申报', codes: [8] },
  { text: '设计巡检', codes: [18] },
  { text: '信息收集', codes: [19] },
  { text: '支护工程', codes: [20] },
  { text: '进度计划', codes: [21] },
]
