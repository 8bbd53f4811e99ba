export { type Removal, useRemoval } from './removal'
export { default as RemovalNotice } from './RemovalNotice.vue'
