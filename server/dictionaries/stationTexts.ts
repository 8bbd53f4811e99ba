/**
 * A check item of a side station. `photo`: its verdict needs a photo. `targets`: the values to measure, with their
 * units.
 */
export type StationItemText = [
  stage: string,
  name: string,
  description: string,
  photo: boolean,
  targets?: Record<string, string>,
]

/** Group → type of side station → its check items. A group may contain further groups instead of types. */
export interface StationTexts {
  /**
   * An array marks the end of a branch: its key is a type of side station. An object is a further
   * group, so code that walks the tree must test for an array at each level and not count levels.
   * For example, 预应力张拉 lies directly below 主体结构, but 梁柱节点浇筑 lies one level deeper, in 混凝土工程.
   */
  [name: string]: StationTexts | StationItemText[]
}

/**
 * Also serves as the computed key in the tree below, so code that looks for this type by the
 * constant still finds it after a change of the text.
 */
export const SLAB_CONCRETING = '楼板混凝土浇筑'

/**
 * Photos and measured values are independent of each other: 导管埋深 has a value in metres but needs
 * no photo, while 基底清理 needs a photo and has no fifth element, so its targets are undefined. The
 * items of a type are listed in the order of their stages, before, during and after the work.
 */
export const stationTexts: Record<string, StationTexts> = {
  土建: {
    地基与基础: {
      灌注桩混凝土浇筑: [
        ['浇筑前', '孔深与沉渣', '孔深不小于设计值，端承桩沉渣厚度不大于 50 mm', true, { 孔深: 'm', 沉渣厚度: 'mm' }],
        ['浇筑中', '导管埋深', '导管埋入混凝土 2～6 m，严禁拔出混凝土面', false, { 导管埋深: 'm' }],
        ['浇筑后', '超灌高度', '桩顶超灌高度不小于 0.8 m', true, { 超灌高度: 'm' }],
      ],
      土方回填: [
        ['回填前', '基底清理', '基底无积水、杂物和淤泥', true],
        ['回填中', '分层夯实', '每层虚铺厚度不大于 300 mm', false, { 虚铺厚度: 'mm', 压实系数: '' }],
      ],
    },
    主体结构: {
      混凝土工程: {
        [SLAB_CONCRETING]: [
          ['浇筑前', '模板与支撑', '模板拼缝严密，支撑立杆无悬空，板面清理干净', true],
          ['浇筑前', '钢筋与预埋', '钢筋已隐蔽验收，保护层垫块齐全，预埋件位置正确', false],
          [
            '浇筑中',
            '混凝土坍落度',
            '每车目测，每 100 m³ 检测一次，偏差不大于 30 mm',
            true,
            { 坍落度: 'mm', 入模温度: '℃' },
          ],
          ['浇筑中', '振捣与分层', '分层连续浇筑，振捣密实，不漏振、不过振', false, { 分层厚度: 'mm' }],
          ['浇筑后', '板厚与标高', '板厚偏差 -5～+10 mm，标高偏差不大于 10 mm', false, { 板厚: 'mm', 标高偏差: 'mm' }],
          ['浇筑后', '试块与养护', '按规定留置试块，终凝前覆盖保湿', false, { 试块组数: '组', 环境温度: '℃' }],
        ],
        梁柱节点浇筑: [
          ['浇筑前', '节点拦网', '不同强度等级的混凝土之间设置拦网', true],
          ['浇筑中', '浇筑顺序', '先浇高强度等级混凝土，初凝前接着浇筑低等级混凝土', false, { 间隔时间: 'min' }],
        ],
      },
      预应力张拉: [
        ['张拉前', '混凝土强度', '同条件试块强度不低于设计强度的 75%', false, { 试块强度: 'MPa' }],
        ['张拉中', '张拉力与伸长值', '实际伸长值与计算值偏差不超过 ±6%', true, { 张拉力: 'kN', 伸长值: 'mm' }],
      ],
    },
    防水工程: {
      地下室外墙防水: [
        ['施工前', '基层处理', '基层平整干燥，阴阳角做成圆弧', true],
        ['施工中', '卷材搭接', '搭接宽度不小于 100 mm，接缝密封', true, { 搭接宽度: 'mm' }],
      ],
      屋面防水: [
        ['施工前', '基层处理', '找平层无起砂、开裂，含水率符合要求', true],
        ['施工后', '蓄水试验', '蓄水 24 小时，无渗漏', true],
      ],
    },
  },
  安装: {
    给排水: {
      管道灌水试验: [
        ['试验中', '满水观察', '满水 15 min，液面下降后再灌满观察 5 min，液面不降', true, { 液面下降: 'mm' }],
      ],
    },
  },
}
