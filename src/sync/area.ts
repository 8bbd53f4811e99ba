import type { RecordQueue, QueuedRecord } from './queue'
import type { SyncSectionKey } from './sections'

/** Called with the progress of a step, from 0 to 100. */
export type ReportProgress = (percent: number) => void

/** A project whose data the phone keeps. */
export interface SyncProject {
  ProID: string
  OrgID: string
  ProName: string
}

export interface SyncStepContext {
  /** The user's projects. Null until a step has fetched them, and when that step has failed. */
  projects: SyncProject[] | null
  report: ReportProgress
}

/** A step of the synchronisation. When `run` throws, the other steps go on. */
export interface SyncStep {
  section: SyncSectionKey
  /** A full synchronisation runs the steps in ascending order. */
  order: number
  /** Names the step in messages about its failure. */
  name: string
  /** The message when the step fails in a full synchronisation. If absent: `name` and "出现异常". */
  complaint?: string
  /** Shows no message if the step fails because of a broken network, for example. */
  complainsOnlyOfRefusals?: true
  /** Leaves the step out when the user has no projects, or their list could not be fetched. */
  needsProjects?: boolean
  /** Also runs the step in the quick synchronisation of the current project: `run`, or the function given here. */
  quick?: true | SyncStep['run']
  /** Units of the step in the progress of a quick synchronisation; 2 when absent. */
  quickUnits?: 1
  /** Leaves the step out of the progress and the colours that the user sees. */
  isUncounted?: true
  /** `run` returns addresses of pictures, which the quick synchronisation then downloads. */
  namesPictures?: true
  /** The tables with the records that the step sends. */
  queue?: Pick<RecordQueue<QueuedRecord>, 'table' | 'waiting' | 'afterRefusal' | 'takeBack'>
  run(context: SyncStepContext): Promise<unknown>
}

/** Columns with addresses of pictures that a full synchronisation downloads. */
export interface PictureColumns {
  columns: string[]
  /** Takes only the pictures of rows that meet this condition. */
  where?: Record<string, unknown>
}

/**
 * What a business area adds to the synchronisation: the default export of its module in "areas", which is loaded
 * without being listed anywhere. Work that exists on this phone alone must lie in tables named "t_local_…".
 */
export interface SyncArea {
  steps: SyncStep[]
  /** Picture columns by table. */
  pictures?: Record<string, PictureColumns>
}

const modules = import.meta.glob<SyncArea>(['./areas/*.ts', '!**/*.test.ts'], { import: 'default' })

/** Loads the modules only when they are needed: most web views never synchronise. */
export const loadSyncAreas = (): Promise<SyncArea[]> => Promise.all(Object.values(modules).map((load) => load()))

export async function loadSyncSteps(): Promise<SyncStep[]> {
  return (await loadSyncAreas()).flatMap(({ steps }) => steps).sort((one, other) => one.order - other.order)
}
