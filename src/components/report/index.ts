export { useReportPage, useReportTitleBar } from './report'
export { default as ReportFrame } from './ReportFrame.vue'
