export { type Removal, useRemoval } from './removal'
export { default as RemovalNotice } from './RemovalNotice.vue'
export { default as RemoveMark } from './RemoveMark.vue'
