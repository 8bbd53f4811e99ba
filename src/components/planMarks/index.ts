export type { PlanPlace } from './places'
export { default as PlanPicture } from './PlanPicture.vue'
export { isPlanMissing } from './plans'
