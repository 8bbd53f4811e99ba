export { default as FollowedList } from './FollowedList.vue'
export { default as FollowedRow } from './FollowedRow.vue'
export { default as RateLine } from './RateLine.vue'
