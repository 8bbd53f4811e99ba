export { usePlace } from './place'
export { default as PortalFrame } from './PortalFrame.vue'
export { default as SectionRates } from './SectionRates.vue'
export { newestTask, whenShown } from './whenShown'
