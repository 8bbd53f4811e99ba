export { NO_SECTION, useImageProgress } from './imageProgress'
export { default as PointPlan } from './PointPlan.vue'
export { default as ReportList } from './ReportList.vue'
