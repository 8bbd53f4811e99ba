export { useChosenBuilding } from './currentTab'
export { default as PartChooser } from './PartChooser.vue'
export { default as PartTiles, type TileLook } from './PartTiles.vue'
