export { default as ProblemTab } from './ProblemTab.vue'
