export { readStationCheckItems, readStationTargets } from './catalogue'
export * from './handOver'
export * from './progress'
export * from './records'
