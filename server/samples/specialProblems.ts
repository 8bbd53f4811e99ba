import { sampleId } from '../company/records'
import { commonProblems, inspectionItems } from '../dictionaries/records'
import type { Store } from '../store/store'

/** The problems that special inspections often find, by the name of their check item. */
const texts: Record<string, [level: string, ...problems: string[]]> = {
  混凝土外观: ['个别问题', '柱根混凝土蜂窝、露筋', '梁底混凝土夹渣'],
  构件截面尺寸: ['个别问题', '剪力墙截面尺寸偏差超过规范允许值'],
  钢筋保护层: ['系统问题', '板底钢筋保护层厚度不足'],
  空鼓开裂: ['个别问题', '内墙抹灰空鼓，面积超过 400 cm²'],
  构造柱: ['系统问题', '构造柱顶部未浇筑密实'],
  卫生间: ['突出问题', '卫生间管根渗水'],
  外窗: ['突出问题', '外窗淋水后窗台下口渗漏'],
  临边: ['突出问题', '楼层临边防护栏杆缺失', '阳台临边防护松动'],
  洞口: ['突出问题', '水平洞口盖板未固定'],
  连墙件: ['突出问题', '外架连墙件被拆除未恢复'],
  脚手板: ['个别问题', '作业层脚手板未满铺'],
  配电箱: ['个别问题', '配电箱箱门未锁，无巡检记录'],
  材料堆放: ['个别问题', '材料堆放占用消防通道'],
  外窗淋水: ['突出问题', '外窗淋水后窗台下口渗漏'],
  卫生间闭水: ['突出问题', '闭水试验后楼板底部有湿渍'],
  防护栏杆: ['突出问题', '楼层临边防护栏杆缺失'],
  洞口盖板: ['突出问题', '水平洞口盖板未固定'],
  施工方案: ['个别问题', '专项方案审批手续不全'],
}

const SPECIAL = 2

export function fill(store: Store): void {
  for (const { InspectionCheckItemID: CheckItemID, CheckItemName } of store.table(inspectionItems).all()) {
    const [ProblemLevel, ...problems] = texts[CheckItemName] ?? []
    for (const ProblemDescription of problems) {
      store.table(commonProblems).put({
        ProblemID: sampleId(`problem ${CheckItemID} ${ProblemDescription}`),
        CheckItemID,
        CheckItemName,
        ProblemDescription,
        ProblemType: SPECIAL,
        ProblemLevel: ProblemLevel!,
      })
    }
  }
}
