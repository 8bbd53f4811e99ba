import type { Queue, QueuedRecord } from './queue'
import type { SectionKey } from './sections'

/** Hears how much of a step is done, from 0 to 100. */
export type Report = (percent: number) => void

/** A project whose data belongs on the phone. */
export interface SyncProject {
  ProID: string
  OrgID: string
  ProName: string
}

export interface StepContext {
  /** Null until their list has arrived, and when it could not be had. The step that fetches the list sets it. */
  projects: SyncProject[] | null
  report: Report
}

/** One unit of a section's progress ring. It fails by throwing; the other steps go on. */
export interface SyncStep {
  section: SectionKey
  /** Its place in the whole run. */
  order: number
  /** What the user reads in front of "出现异常". */
  name: string
  /** In place of both, where a full synchronisation says it otherwise. */
  complaint?: string
  /** Only what the server itself has answered is worth a toast. */
  complainsOfAnswers?: true
  /** Works on the user's projects: waits for their list, and is left out when there are none. */
  needsProjects?: boolean
  /** Belongs to the quick synchronisation of the current project, too, where it may have other work to do. */
  quick?: true | SyncStep['run']
  /** How much it counts for there: 2 when absent. */
  quickUnits?: 1
  /** Comes beside the usual steps: it weighs nothing in how far a synchronisation is, nor in its colours. */
  isExtra?: true
  /** What it answers are the addresses of pictures that must be at hand without a network. */
  namesPictures?: true
  /** Where the records lie that it sends. */
  queue?: Pick<Queue<QueuedRecord>, 'table' | 'waiting' | 'refused' | 'takeBack'>
  run(context: StepContext): Promise<unknown>
}

/** Columns with addresses of pictures that must be at hand without a network. */
export interface PictureColumns {
  columns: string[]
  /** Only those of the rows that meet this condition. */
  of?: Record<string, unknown>
}

/**
 * What a business area brings into the synchronisation. Each area is one module of the folder "areas", which is found
 * by itself; nothing else knows it. Work that exists on this phone alone lies in tables named "t_local_…".
 */
export interface SyncArea {
  steps: SyncStep[]
  /** By table. */
  pictures?: Record<string, PictureColumns>
}

const modules = import.meta.glob<SyncArea>(['./areas/*.ts', '!**/*.test.ts'], { import: 'default' })

/** They are loaded when they are first needed: most web views never synchronise. */
export const loadAreas = (): Promise<SyncArea[]> => Promise.all(Object.values(modules).map((load) => load()))

export async function loadSteps(): Promise<SyncStep[]> {
  return (await loadAreas()).flatMap(({ steps }) => steps).sort((one, other) => one.order - other.order)
}
