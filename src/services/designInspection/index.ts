export * from './actions'
export * from './lists'
export type * from './records'
export * from './texts'
