import type { Message } from '@/services/workbench'
import type { QueryValue } from '@/utils/addresses'

/** A page, and what it is told. */
export interface Opening {
  route: string
  query: Record<string, QueryValue>
}

/** What a list of drafts shows of one. */
export interface DraftCard {
  picture?: string
  name?: string
  place?: string
  /** In ms, or as a text. */
  time?: number | string
  /** The record that names its project; the draft's own row when absent. */
  site?: object | null
}

/** What people begin in the forms of one business, and have not sent. */
export interface DraftKind<Row> {
  table: string
  /** The column that tells the rows apart; "saveLocalTime" when absent. */
  key?: string
  /** Which rows are drafts, where the table holds others, too. `asked` is what a page filters by. */
  isDraft?: (row: Row, asked: Record<string, string>) => boolean
  /** The place of its group in the list of drafts. */
  order: number
  title: string
  icon: string
  color: 'icon-blue' | 'icon-green' | 'icon-yellow'
  card: (row: Row) => DraftCard
  /** Where its author goes on. */
  form: (row: Row) => Opening
  /** Why he can't for now, where that is so. */
  closed?: (row: Row) => string | false
}

/** A table "t_local_…": work that exists on this phone alone. */
export interface WorkTable<Row> {
  /** Its place among the work that goes with a bug report. */
  reported?: number
  /** The server has turned its rows down, each with its reason in `refusal`; they wait here for their author. */
  refused?: true
  /** Where a row can be seen; drafts are found in their list without it. */
  page?: (row: Row) => Opening
}

/** What is known of a business record where something leads to it. */
export type RecordFacts = Pick<Message, 'ID'> &
  Partial<Pick<Message, 'ProjectID' | 'MsgContent' | 'FillEimension' | 'InfoGetTemplateID'>>

/** A page that shows one kind of record, and what leads to it. */
export interface RecordPage {
  route: string
  /** The query value that carries the record's key. */
  key?: string
  /** Further query values, by the fact that they carry. */
  facts?: Record<string, keyof RecordFacts>
  fixed?: Record<string, QueryValue>
  /** A page of the web site; the others belong to the application. */
  onSite?: boolean
  /** Shows the record to a user who has done his part. */
  doneRoute?: string
  /** Where the phone keeps what a user has begun of such a record. */
  draftTable?: string

  /** The codes of the messages about such records. */
  messages?: number[]
  /** Codes that lead here from the list of messages, but not from a push. */
  listMessages?: number[]
  /** The modules of the user tasks about such records. */
  modules?: number[]
  /** The type of the document, for the messages that tell it. */
  document?: number
  /** The types of QR codes. */
  scans?: string[]
}

/**
 * What a business area keeps on the phone, and where its records open. Each area is one module of the folder
 * "src/areas", which is found by itself. They are loaded together, so nothing here may need a service or a page: what
 * the synchronisation does for the area stands in "src/sync/areas".
 */
export interface Area {
  /** By the name under which pages ask for one kind alone. */
  drafts?: Record<string, DraftKind<never>>
  /** By table. One that no area names is cleared and counted all the same. */
  work?: Record<string, WorkTable<never>>
  /** Keys of the persistent storage that go with the cache. The others end when somebody else signs in. */
  cached?: string[]
  pages?: RecordPage[]
}

/** Most web views never need them. */
export const loadAreas = async (): Promise<Area[]> => (await import('./all')).areas
