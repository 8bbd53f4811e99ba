export { useReport, useReportBar } from './report'
export { default as ReportFrame } from './ReportFrame.vue'
