export { type Report, useReport } from './report'
export { default as ReportFrame } from './ReportFrame.vue'
