export { NO_SECTION_TEXT, useImageProgress } from './imageProgress'
export { default as PointPlan } from './PointPlan.vue'
export { default as ReportList } from './ReportList.vue'
