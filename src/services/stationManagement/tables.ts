/** The phone's tables for side stations. `DBUtils.sql.select` returns no rows for a table that was never written. */
export const STATION_TABLES = {
  /** Drafts and waiting records: `LocalStation`, key `saveLocalTime`. */
  LOCAL: 't_local_station',
  /** Copies of the user's own records: `SupervisorLog`, `ConstructionEntry` and `MeasuredValue`. */
  LOGS: 't_supervisor_log',
  CONSTRUCTIONS: 't_supervisor_construction',
  VALUES: 't_supervisor_checkData',
  /** Copies of the server's lists: `SupervisorType`, `StationCheckItem` and `StationTarget`. */
  TYPES: 't_supervisor_type',
  CHECK_ITEMS: 't_supervisorType_checkItem',
  TARGETS: 't_supervisorType_target',
} as const
