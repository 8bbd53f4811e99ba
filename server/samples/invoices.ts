import { sampleId } from '../company/records'
import { parameterExtensions } from '../dictionaries/records'
import type { Store } from '../store/store'

const COST_DICTIONARIES = '5f132450-9cc0-4493-9050-75ba0d1505d9'

export const dictionaries: Record<string, [name: string, value: string][]> = {
  税率: ['0', '1', '3', '5', '6', '9', '13'].map((rate) => [rate, '']),
  票据类型: ['增值税专用发票', '增值税普通发票', '电子专用发票', '电子普通发票', '收据', '通行费发票', '其他票据'].map(
    (name, index) => [name, String(index + 1)],
  ),
  款项类型: [
    ['进度款', '1563935429468'],
    ['预付款', '1563935429469'],
    ['结算款', '1563935429470'],
    ['质保金', '1563935429471'],
  ],
}

export function fill(store: Store): void {
  for (const [ItemName, entries] of Object.entries(dictionaries)) {
    entries.forEach(([ParameterExtName, ParameterExtValue], index) =>
      store.table(parameterExtensions).put({
        ParameterExtID: sampleId(
          ItemName === '税率' ? `tax rate ${ParameterExtName}` : `${ItemName} ${ParameterExtName}`,
        ),
        ParameterID: COST_DICTIONARIES,
        ItemName,
        ParameterExtName,
        ParameterExtValue,
        Number: index + 1,
        IsMust: false,
      }),
    )
  }
}
