import type { FilterPanelValues } from './problemFilter'

type Value = string | number | boolean

export interface FilterPanelGroup {
  title: string
  field: keyof FilterPanelValues
  options: readonly { text: string; value: Value }[]
}

export const createFilterOption = <Choice extends Value>(text: string, value: Choice) => ({ text, value })

export const overdueFilterGroup: FilterPanelGroup = {
  title: '按进度',
  field: 'IsOutDate',
  options: [createFilterOption('已逾期', true), createFilterOption('未逾期', false)],
}
export const creationTimeFilterGroup: FilterPanelGroup = {
  title: '按创建时间',
  field: 'dateSelected',
  options: ['近一周', '近一月', '近一年'].map(createFilterOption),
}
