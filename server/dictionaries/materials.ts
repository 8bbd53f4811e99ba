/**
 * Holds sample texts for materials and the photos that each party takes of a delivery. The helper
 * below builds the rows, which are grouped under the name of their material type, so a type may
 * have several samples. Both tables are plain constants, looked up by Chinese names that must
 * match exactly.
 */
export interface SampleMaterialText {
  name: string
  brand: string
  model: string
  unit: string
  spec: string
  /** The usual quantity of a delivery. */
  quantity: number
}

/**
 * The quantity comes before the spec here, unlike in the interface, because the spec may be left
 * out and then becomes an empty text. The quantity counts in the given unit: 't' with 32.5 means
 * 32.5 tonnes, 'm' with 5000 means 5000 metres of wire.
 */
const text = (
  name: string,
  brand: string,
  model: string,
  unit: string,
  quantity: number,
  spec = '',
): SampleMaterialText => ({
  name,
  brand,
  model,
  unit,
  quantity,
  spec,
})

/** The sample materials of each material type. */
export const sampleMaterialTexts: Record<string, SampleMaterialText[]> = {
  螺纹钢: [
    text('螺纹钢', '昆峦', 'HRB400E Φ16', 't', 32.5, '定尺 9 m，抗震钢筋'),
    text('螺纹钢', '昆峦', 'HRB400E Φ25', 't', 48, '定尺 12 m，抗震钢筋'),
  ],
  型钢: [text('工字钢', '北岭', 'I20a', 't', 9.6, 'Q235B，长 12 m')],
  商品混凝土: [text('商品混凝土', '固岩', 'C35 P6', 'm³', 36, '坍落度 180±20 mm，泵送')],
  预拌砂浆: [text('干混抹灰砂浆', '固岩', 'DP M10', 't', 24, '散装')],
  加气混凝土砌块: [text('蒸压加气混凝土砌块', '轻垒', 'B06 A5.0', 'm³', 54, '600×200×200 mm')],
  防水卷材: [text('SBS 改性沥青防水卷材', '雨幕', 'II 型 PY 4 mm', 'm²', 1200, '聚酯胎，10 m²/卷')],
  防水涂料: [text('聚合物水泥防水涂料', '雨幕', 'JS II 型', 'kg', 800, '20 kg/桶，液粉配比 1:1')],
  挤塑聚苯板: [text('挤塑聚苯板', '暖垣', 'XPS 30 mm', 'm²', 640, 'B1 级，1200×600 mm')],
  镀锌钢管: [text('热镀锌钢管', '通脉', 'DN100', 'm', 360, '壁厚 4.0 mm，长 6 m')],
  电线电缆: [
    text('铜芯绝缘电线', '明弦', 'BV 2.5 mm²', 'm', 5000, '100 m/卷'),
    text('电力电缆', '明弦', 'YJV 4×95+1×50', 'm', 420, '0.6/1 kV'),
  ],
  断桥铝合金窗: [text('断桥铝合金窗', '朗棂', '65 系列', '樘', 86, '5+12A+5 中空玻璃')],
  瓷砖: [text('通体玻化砖', '素石', 'SY8801', 'm²', 780, '800×800 mm，防滑')],
  内墙涂料: [text('内墙乳胶漆', '净屿', 'N3 哑光白', '桶', 60, '18 L/桶')],
}

/** For each party the photos that it takes, with what they must show. Those with a "*" are required. */
export const materialPhotosByParty: Record<string, Record<string, string>> = {
  施工单位: {
    '*材料全景': '整车或整堆材料，能看出数量',
    '*标识牌': '厂家、规格、批号清晰',
    '合格证、质保书、检测报告': '每页一张，盖章处清晰',
    送货单: '有双方签字',
  },
  监理单位: { '*外观检查': '抽检部位近照', 尺寸复核: '量具读数清晰', 见证取样: '取样过程及封样标识' },
  建设单位: { '*现场核对': '与封样样板对比', 资料核对: '质量文件与实物批号一致' },
}
