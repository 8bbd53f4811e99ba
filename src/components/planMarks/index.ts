export type { PlanDot } from './dots'
export type { PlanPlace } from './places'
export { default as PlanPicture } from './PlanPicture.vue'
export { findPlan, isPlanMissing } from './plans'
