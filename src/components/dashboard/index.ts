export { type BarChart, type Chart, type ColumnChart, type ChartSlice, createChartSlices } from './chart'
export { default as ChartView } from './ChartView.vue'
export { default as DashboardBox } from './DashboardBox.vue'
export { default as FigureRow, type DashboardFigure } from './FigureRow.vue'
export { default as RetryLine } from './RetryLine.vue'
export { default as TermButton } from './TermButton.vue'
export { default as TermButtons } from './TermButtons.vue'
export { default as ToolChart } from './ToolChart.vue'
export {
  datesOfPeriod,
  REGION_PERIODS,
  periodNameOfCode,
  periodRequestFields,
  type PeriodNameOrAll,
  type PeriodName,
} from './terms'
