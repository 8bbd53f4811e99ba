export { type PortalPlace, usePlace } from './place'
export { default as PortalFrame } from './PortalFrame.vue'
