export type { PlanPlace } from '@/utils/planPlaces'
export { default as PlanPicture } from './PlanPicture.vue'
export { isPlanMissing } from './plans'
