import { sampleId, NO_ID } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import type { Store } from '../store/store'

/** The material types on three levels. */
const materials: Record<string, Record<string, string[]>> = {
  主体结构: {
    钢材: ['螺纹钢', '盘圆', '型钢', '钢筋连接套筒'],
    混凝土: ['商品混凝土', '预拌砂浆', '水泥'],
    砌体: ['加气混凝土砌块', '页岩砖', '轻质隔墙板'],
  },
  防水保温: {
    防水材料: ['防水卷材', '防水涂料', '止水钢板'],
    保温材料: ['挤塑聚苯板', '岩棉板', '保温砂浆'],
  },
  机电安装: {
    给排水: ['镀锌钢管', 'PPR 给水管', 'PVC 排水管', '阀门'],
    电气: ['电线电缆', '配电箱', '桥架', '开关插座'],
    暖通: ['风管', '风机盘管'],
  },
  装饰装修: {
    门窗: ['断桥铝合金窗', '户内门', '防火门'],
    饰面: ['瓷砖', '石材', '内墙涂料', '木地板'],
    洁具五金: [],
  },
  园林景观: { 苗木: ['乔木', '灌木'], 铺装: ['透水砖', '景观石材'] },
  周转材料: {},
}

function add(store: Store, MaterialTypeName: string, ParentID = NO_ID): string {
  const MaterialTypeID = sampleId(`material type ${ParentID} ${MaterialTypeName}`)
  return store.table(materialTypes).put({ MaterialTypeID, MaterialTypeName, ParentID }).MaterialTypeID
}

export function fill(store: Store): void {
  for (const [top, groups] of Object.entries(materials)) {
    const topID = add(store, top)
    for (const [group, names] of Object.entries(groups)) {
      const groupID = add(store, group, topID)
      for (const name of names) add(store, name, groupID)
    }
  }
}

export function fillMany(store: Store): void {
  for (let top = 1; top <= 10; top++) {
    const topID = add(store, `目录${top}`)
    for (let group = 1; group <= 20; group++) {
      const groupID = add(store, `目录${top}-${group}`, topID)
      for (let name = 1; name <= 14; name++) add(store, `材料${top}-${group}-${name}`, groupID)
    }
  }
}
