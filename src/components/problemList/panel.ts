import type { PanelValues } from './problemFilter'

type Value = string | number | boolean

export interface PanelGroup {
  title: string
  field: keyof PanelValues
  options: readonly { text: string; value: Value }[]
}

export const option = <Choice extends Value>(text: string, value: Choice) => ({ text, value })

/** The filter for overdue problems, which all problem lists have. */
export const progress: PanelGroup = {
  title: '按进度',
  field: 'IsOutDate',
  options: [option('已逾期', true), option('未逾期', false)],
}
export const period: PanelGroup = {
  title: '按创建时间',
  field: 'dateSelected',
  options: ['近一周', '近一月', '近一年'].map(option),
}
