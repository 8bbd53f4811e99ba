export { useFilterItems } from './filterItems'
export { option, type PanelGroup, period, progress } from './panel'
export { wishesOf } from './problemFilter'
export { default as ProblemList } from './ProblemList.vue'
