import { sampleId } from '../company/records'
import { parameterExts } from '../dictionaries/records'
import type { Store } from '../store/store'

const COST_DICTIONARIES = '5f132450-9cc0-4493-9050-75ba0d1505d9'
const taxRates = ['0', '1', '3', '5', '6', '9', '13']

export function fill(store: Store): void {
  taxRates.forEach((ParameterExtName, index) => store.table(parameterExts).put({
    ParameterExtID: sampleId(`tax rate ${ParameterExtName}`), ParameterID: COST_DICTIONARIES, ParameterExtName,
    ItemName: '税率', Number: index + 1, IsMust: false, ParameterExtValue: '',
  }))
}
