/** `missionStatus`: what becomes of a record that is stored on the phone alone. */
export const MISSION_STATUS = {
  DRAFT: 0,
  /** The next synchronisation sends the record. */
  WAITING: 200,
} as const

export type MissionStatus = (typeof MISSION_STATUS)[keyof typeof MISSION_STATUS]
