export { readCheckItems, readTargets } from './catalogue'
export * from './handOver'
export * from './progress'
export * from './records'
