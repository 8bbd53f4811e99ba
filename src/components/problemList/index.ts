export { useProblemFilters } from './filterItems'
export { createFilterOption, type FilterPanelGroup, creationTimeFilterGroup, overdueFilterGroup } from './panel'
export { filterChoicesInQuery } from './problemFilter'
export { default as ProblemList } from './ProblemList.vue'
