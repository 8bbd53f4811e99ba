/** Trade → check item → sub-item → the problems that are often found there. */
type CheckItemTexts = Record<string, Record<string, Record<string, string[]>>>

/**
 * Only the whole path identifies an entry, as names and problems recur: '空鼓' is listed for both 墙砖
 * and 地砖, which are different sub-items. An example of a path is 土建 → 钢筋工程 → 钢筋间距, which ends in
 * three problems. Each branch has all of its levels, even where a level has a single entry, as
 * with 通风空调 → 空调孔洞, so one loop per level reads the whole table. The keys aren't numbers, so
 * JavaScript lists them in the order written here.
 */
export const qualityItemTexts: CheckItemTexts = {
  土建: {
    钢筋工程: {
      钢筋间距: ['板面筋间距大于设计值', '箍筋加密区间距过大', '梁柱节点漏放箍筋'],
      钢筋保护层: ['保护层垫块缺失', '板底筋贴模', '墙体钢筋偏位'],
      钢筋连接: ['直螺纹接头外露丝扣过多', '搭接长度不足', '接头未错开'],
    },
    模板工程: {
      模板安装: ['模板拼缝过大，漏浆', '对拉螺杆间距过大', '梁底支撑立杆悬空'],
      模板拆除: ['未达到拆模强度提前拆模', '拆模后构件缺棱掉角'],
    },
    混凝土工程: {
      外观质量: ['墙柱根部烂根', '蜂窝麻面', '梁底露筋', '楼板有贯穿裂缝'],
      截面尺寸: ['墙体垂直度偏差超过 8 mm', '楼板厚度不足', '梁截面胀模'],
      施工缝: ['施工缝未凿毛', '施工缝处夹渣'],
    },
    砌体工程: {
      墙体砌筑: ['灰缝不饱满，透光', '通缝', '顶砖斜砌角度不足'],
      构造柱: ['马牙槎未先退后进', '构造柱顶部未浇筑密实', '拉结筋长度不足'],
    },
    防水工程: {
      卫生间防水: ['管根未做圆弧加强', '上翻高度不足 300 mm', '闭水试验渗漏'],
      外窗防水: ['窗台下口未做滴水线', '窗框四周塞缝不密实', '外墙螺杆洞未封堵'],
      屋面防水: ['卷材搭接宽度不足', '女儿墙收口未固定', '雨水口周边积水'],
    },
  },
  安装: {
    给排水: {
      管道安装: ['排水管倒坡', '管道支架间距过大', '穿楼板套管高度不足'],
      地漏: ['地漏高于地面', '水封深度不足 50 mm'],
    },
    电气: {
      线管预埋: ['线管交叉重叠超过两层', '线盒偏位', '线管堵塞'],
      配电箱: ['箱内回路无标识', '接地线未压接牢固'],
    },
    通风空调: { 空调孔洞: ['孔洞向内倾斜', '孔洞位置与图纸不符'] },
  },
  精装: {
    墙面: { 乳胶漆: ['墙面开裂', '阴阳角不顺直', '色差明显'], 墙砖: ['空鼓', '缝宽不一致', '崩边'] },
    地面: { 地砖: ['空鼓', '相邻砖高低差超过 0.5 mm'], 木地板: ['踩踏异响', '接缝过大', '起拱'] },
    门窗: {
      户内门: ['门扇与门框间隙不均', '门吸松动', '五金划伤'],
      铝合金窗: ['开启不顺畅', '密封胶断裂', '玻璃划伤'],
    },
  },
  景观: { 铺装: { 石材铺装: ['石材断裂', '返碱', '勾缝不饱满'] }, 绿化: { 苗木: ['土球松散', '支撑缺失'] } },
}

/**
 * Has the same levels as the quality texts, with 安全 as its single trade, so the same code can read
 * both. The two tables must stay apart when looked up by name: 配电箱 is a sub-item of 临时用电 here,
 * with problems such as '一闸多机', but in the quality texts it belongs to 电气 and lists other
 * problems. A new check item goes below 安全, with at least one sub-item that holds a list of
 * problems.
 */
export const safetyItemTexts: CheckItemTexts = {
  安全: {
    临边洞口: {
      临边防护: ['楼层临边未设防护栏杆', '栏杆立杆松动', '踢脚板缺失'],
      洞口防护: ['预留洞口盖板缺失', '电梯井口未设防护门', '采光井未覆盖'],
    },
    脚手架: {
      外架: ['连墙件缺失', '脚手板未满铺', '架体与墙体间隙未封闭'],
      卸料平台: ['无限载牌', '钢丝绳卡数量不足'],
    },
    临时用电: { 配电箱: ['一闸多机', '漏电保护器失效', '箱门未锁'], 电缆: ['电缆拖地浸水', '电缆外皮破损'] },
    起重机械: { 塔吊: ['吊钩保险缺失', '回转限位失灵'], 施工电梯: ['层门未关闭', '防坠器超过检定期'] },
    消防: { 动火作业: ['无动火证', '未配备灭火器', '无人监护'], 消防器材: ['灭火器压力不足', '消防水管无水'] },
  },
}

/**
 * Trade → process → process item: whether it is accepted by floor (1) or by room (2), and its acceptance points with
 * their criteria.
 */
export const processItemTexts: Record<
  string,
  Record<string, Record<string, [type: 1 | 2, points: Record<string, string>]>>
> = {
  土建: {
    主体结构: {
      剪力墙钢筋绑扎: [
        1,
        { 钢筋规格与间距: '间距偏差 ±10 mm', 保护层: '垫块间距不大于 1 m', 连接接头: '接头面积百分率不大于 50%' },
      ],
      模板安装: [1, { 垂直度: '偏差不大于 6 mm', 支撑体系: '立杆间距符合方案', 清理: '模内无杂物' }],
      混凝土浇筑: [1, { 坍落度: '符合配合比', 养护: '12 小时内覆盖浇水' }],
      二次结构砌筑: [1, { 灰缝: '饱满度不小于 80%', 拉结筋: '伸入墙内不少于 1 m' }],
    },
    防水: {
      卫生间防水第一遍: [2, { 基层: '干燥、无起砂', 管根: '圆弧半径不小于 50 mm' }],
      卫生间防水第二遍: [2, { 厚度: '不小于 1.5 mm', 闭水试验: '24 小时无渗漏' }],
      外窗塞缝: [2, { 塞缝: '密实，无空隙' }],
    },
  },
  安装: {
    预留预埋: { 线管预埋: [1, { 管径: '符合图纸', 固定: '间距不大于 1 m' }], 套管预埋: [1, { 标高: '偏差 ±5 mm' }] },
    管道: { 给水管试压: [2, { 压力: '0.9 MPa 稳压 1 小时' }], 排水通球: [1, { 通球率: '100%' }] },
  },
  精装: {
    墙面: {
      墙面基层: [2, { 平整度: '不大于 3 mm', 阴阳角: '方正 3 mm 以内' }],
      墙砖铺贴: [2, { 空鼓: '单块不大于 5%' }],
    },
    地面: { 地面找平: [2, { 平整度: '不大于 4 mm' }], 地砖铺贴: [2, { 坡度: '坡向地漏，无积水' }] },
  },
}

/** Measure item: whether it is measured by floor (1) or by room (2), and its lines with their tolerances. */
export const measureItemTexts: Record<string, [mode: 1 | 2, lines: Record<string, string>]> = {
  混凝土结构: [
    1,
    {
      截面尺寸: '[-5, 8] mm',
      表面平整度: '[0, 8] mm',
      垂直度: '[0, 8] mm',
      顶板水平度: '[0, 15] mm',
      楼板厚度: '[-5, 8] mm',
    },
  ],
  砌筑工程: [1, { 表面平整度: '[0, 8] mm', 垂直度: '[0, 5] mm', 门窗洞口尺寸: '[-10, 10] mm' }],
  抹灰工程: [
    2,
    { 墙体表面平整度: '[0, 4] mm', 墙面垂直度: '[0, 4] mm', 阴阳角方正: '[0, 4] mm', 房间开间进深: '[-10, 10] mm' },
  ],
  墙面饰面砖: [2, { 表面平整度: '[0, 3] mm', 垂直度: '[0, 2] mm', 接缝高低差: '[0, 0.5] mm' }],
  室内地面: [2, { 地面平整度: '[0, 3] mm', 地砖接缝高低差: '[0, 0.5] mm', 木地板接缝宽度: '[0, 0.5] mm' }],
  门窗安装: [1, { 洞口尺寸: '宽 [-3, 3] mm，高 [0, 5] mm', 框体垂直度: '[0, 2.5] mm', 框与墙间隙: '[3, 8] mm' }],
}

/**
 * Measure item → line → the values to measure at each point of a plan, with their limits. `one`: each point has only
 * one of these values.
 */
export const pointValueLimits: Record<
  string,
  Record<string, { one?: true; parts: Record<string, [lower: number, upper: number]> }>
> = {
  混凝土结构: {
    截面尺寸: { parts: { 墙厚: [-5, 8], 柱宽: [-5, 8] } },
    表面平整度: { parts: { 平整度: [0, 8] } },
    垂直度: { one: true, parts: { 上段: [0, 8], 下段: [0, 8] } },
  },
  砌筑工程: {
    表面平整度: { parts: { 平整度: [0, 8] } },
    垂直度: { parts: { 垂直度: [0, 5] } },
    门窗洞口尺寸: { parts: { 宽度偏差: [-10, 10], 高度偏差: [-10, 10] } },
  },
  抹灰工程: {
    墙体表面平整度: { parts: { 平整度: [0, 4] } },
    墙面垂直度: { one: true, parts: { 左侧: [0, 4], 右侧: [0, 4] } },
    房间开间进深: { parts: { 开间: [-10, 10], 进深: [-10, 10] } },
  },
  墙面饰面砖: {
    表面平整度: { parts: { 平整度: [0, 3] } },
    垂直度: { parts: { 垂直度: [0, 2] } },
    接缝高低差: { parts: { 高低差: [0, 0.5] } },
  },
  室内地面: {
    地面平整度: { parts: { 平整度: [0, 3] } },
    地砖接缝高低差: { parts: { 高低差: [0, 0.5] } },
    木地板接缝宽度: { parts: { 缝宽: [0, 0.5] } },
  },
  门窗安装: {
    洞口尺寸: { parts: { 宽度偏差: [-3, 3], 高度偏差: [0, 5] } },
    框体垂直度: { parts: { 垂直度: [0, 2.5] } },
  },
}

/** The inspection template without scores: class → top item → the items below it. */
export const inspectionTemplateTexts: Record<string, Record<string, string[]>> = {
  实体质量: {
    主体结构: ['混凝土强度', '构件截面尺寸', '混凝土外观', '钢筋保护层'],
    砌筑抹灰: ['墙体垂直平整', '空鼓开裂', '构造柱'],
    防水渗漏: ['卫生间', '外窗', '屋面', '地下室'],
  },
  安全文明: {
    防护: ['临边', '洞口', '通道'],
    脚手架: ['连墙件', '脚手板', '立杆基础'],
    用电: ['配电箱', '电缆敷设'],
    场容场貌: ['材料堆放', '扬尘控制', '生活区'],
  },
  管理行为: {
    资料: ['施工方案', '技术交底', '检测报告'],
    样板: ['工法样板', '样板验收'],
    监理: ['旁站记录', '监理通知回复'],
  },
}

/** An item's full score, and how points are deducted: as a typed number, as a chosen option, or not at all. */
type ScoredItem = [name: string, score: number, standard: 'typed' | 'chosen' | 'none']

/**
 * Weights and scores follow different rules. The weights of all classes add up to 100 (25 + 15 +
 * 15 + 10 + 25 + 10), and so do those of the top items within each class, e.g. 60 + 40 in 实体质量. A
 * change to one weight therefore needs a matching change to its neighbours. The scores of items
 * have no such sum: those below 主体结构 make 20, those below 临边洞口 make 100. An entry below a top item
 * is a group if its second element is an array, and a scored item if it is a number.
 */
interface ScoredClass {
  /**
   * The scoring type, a different number for each class, from 1 to 6. It doesn't fix how points
   * are deducted, since each item states that itself: in type 5 all items have 'none', but type 2
   * mixes 'typed', 'chosen' and 'none'.
   */
  type: number
  /** In percent. */
  weight: number
  /**
   * Either true or left out: the type doesn't admit false, so a class without the rule simply
   * lacks the field, and reading it gives undefined. Of the classes below, 实体质量 alone sets it.
   * Code that copies a class into a record with a plain boolean has to convert the missing value,
   * e.g. with Boolean(mustCheck).
   */
  mustCheck?: true
  /**
   * Top item → its weight in percent, and the items that are scored below it. A name with a list is a group of items.
   */
  tops: Record<string, [weight: number, items: (ScoredItem | [group: string, items: ScoredItem[]])[]]>
}

/** The classes of the inspection template with scores, one for each scoring type. */
export const scoredInspectionTemplateClasses: Record<string, ScoredClass> = {
  实体质量: {
    type: 1,
    weight: 25,
    mustCheck: true,
    tops: {
      主体结构: [
        60,
        [
          ['混凝土外观', 10, 'typed'],
          ['构件截面尺寸', 10, 'chosen'],
        ],
      ],
      防水渗漏: [
        40,
        [
          ['外窗淋水', 5, 'typed'],
          ['卫生间闭水', 5, 'chosen'],
        ],
      ],
    },
  },
  安全文明: {
    type: 2,
    weight: 15,
    tops: {
      临边洞口: [
        50,
        [
          ['防护栏杆', 60, 'typed'],
          ['洞口盖板', 40, 'chosen'],
        ],
      ],
      脚手架: [
        50,
        [
          ['连墙件', 50, 'typed'],
          ['脚手板', 50, 'none'],
        ],
      ],
    },
  },
  观感质量: {
    type: 3,
    weight: 15,
    tops: {
      公共部位: [
        100,
        [
          [
            '大堂',
            [
              ['墙面石材', 6, 'typed'],
              ['吊顶', 9, 'typed'],
            ],
          ],
          ['楼梯间', 5, 'typed'],
          ['电梯厅', 8, 'chosen'],
          ['地下车库', 4, 'typed'],
          ['外立面', 10, 'typed'],
        ],
      ],
    },
  },
  资料管理: {
    type: 4,
    weight: 10,
    tops: {
      技术资料: [
        50,
        [
          ['施工方案', 40, 'typed'],
          ['检测报告', 30, 'chosen'],
        ],
      ],
      监理资料: [50, [['旁站记录', 30, 'typed']]],
    },
  },
  实测实量: {
    type: 5,
    weight: 25,
    tops: {
      混凝土工程: [
        50,
        [
          ['垂直度', 15, 'none'],
          ['平整度', 10, 'none'],
        ],
      ],
      砌筑工程: [50, [['门窗洞口尺寸', 10, 'none']]],
    },
  },
  管理行为: {
    type: 6,
    weight: 10,
    tops: {
      样板引路: [
        60,
        [
          ['工法样板', 10, 'typed'],
          ['样板验收', 10, 'chosen'],
        ],
      ],
      技术交底: [40, [['交底记录', 10, 'typed']]],
    },
  },
}
