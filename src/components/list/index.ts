export { useLoadedFigure } from './figure'
export { withActionBeforeRefresh } from './following'
export { type List, type ListOptions, type PageRequest, useList } from './list'
export { default as ListEnd } from './ListEnd.vue'
export { default as ListFrame } from './ListFrame.vue'
export { default as ListRows } from './ListRows.vue'
export { default as ListSearch } from './ListSearch.vue'
export { default as ListTabs } from './ListTabs.vue'
export {
  waitForLoaderData,
  mayDataBeOutdated,
  type Loader,
  type LoaderOptions,
  type LoadingOptions,
  NO_NETWORK_TEXT,
  waitUntilTrue,
  useLoader,
} from './loader'
export { default as LoadNotice } from './LoadNotice.vue'
export { default as NoticeLine } from './NoticeLine.vue'
export { default as RowButton } from './RowButton.vue'
export { useSequentialSearch } from './oneSearch'
export { resetScrollWithList } from './scrolling'
export { type ListSelection, useSelection } from './selection'
export { default as SelectionBar } from './SelectionBar.vue'
export { TODO_TABS } from './todoTabs'
export { default as UnsentLine } from './UnsentLine.vue'
