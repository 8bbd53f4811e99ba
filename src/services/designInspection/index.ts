export * from './actions'
export {
  assertDesignSeen,
  designHappeningOf,
  type DesignSeen,
  handOver,
  presentDesignSeen,
  releaseProblems,
  storedDesignSeen,
} from './happenings'
export * from './lists'
export * from './problems'
export type * from './records'
export * from './stored'
export * from './texts'
