export { default as FollowedList } from './FollowedList.vue'
export { default as FollowedRow } from './FollowedRow.vue'
