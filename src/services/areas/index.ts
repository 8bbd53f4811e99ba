import type { Message } from '@/services/workbench'
import type { QueryValue } from '@/utils/addresses'

/** A page to open, with its query. */
export interface PageTarget {
  route: string
  query: Record<string, QueryValue>
}

/** What the list of drafts shows about a draft. */
export interface DraftCard {
  picture?: string
  name?: string
  place?: string
  /** The time when the draft was begun: in ms, or as text. */
  time?: number | string
  /** Another record that has the id or name of the project. Needed if the draft's own row has neither. */
  projectRecord?: object | null
}

/** The drafts of one form: where the phone stores them, and how the list of drafts shows and opens them. */
export interface DraftKind<Row> {
  table: string
  /** The key column; "saveLocalTime" if absent. */
  key?: string
  /**
   * Whether a row is a draft. Needed if the table has other rows, too. `asked`: the values by which the page filters.
   */
  isDraft?: (row: Row, asked: Record<string, string>) => boolean
  /** Position of these drafts in the list of all drafts. */
  order: number
  title: string
  icon: string
  color: 'icon-blue' | 'icon-green' | 'icon-yellow'
  card: (row: Row) => DraftCard
  /** The form in which the user continues the draft. */
  form: (row: Row) => PageTarget
  /** Returns a reason if the draft can't be opened now. */
  whyCannotOpen?: (row: Row) => string | false
}

/** A table "t_local_…" with work that exists only on this phone. */
export interface UnsentWorkTable<Row> {
  /** Position of the table in a bug report. If absent, the report leaves the table out. */
  bugReportOrder?: number
  /** The table holds records that the server has refused, each with the reason in `refusal`. */
  refused?: true
  /** Returns the page that shows a row. Not needed for rows that the list of drafts shows. */
  page?: (row: Row) => PageTarget
}

/** What a message, a to-do or a QR code tells about its business record. */
export type RecordLinkFields = Pick<Message, 'ID'> &
  Partial<Pick<Message, 'ProjectID' | 'MsgContent' | 'FillEimension' | 'InfoGetTemplateID'>>

/** A page for one kind of business record, with the messages, to-dos and QR codes that open it. */
export interface RecordPage {
  route: string
  /** Name of the query value that holds the id of the record. */
  key?: string
  /** Further query values of the page: maps the name of each value to the field that holds it. */
  queryFields?: Record<string, keyof RecordLinkFields>
  fixedQuery?: Record<string, QueryValue>
  /** The page belongs to the server's web site, not to the application. */
  onSite?: boolean
  /** Route of the page for users who have already done their part. */
  doneRoute?: string
  /** Table with drafts about these records. The list of messages opens the user's draft of a record if there is one. */
  draftTable?: string

  /** Codes of the messages that open this page. */
  messages?: number[]
  /** Codes of messages that open this page from the list of messages, but not from a push. */
  listMessages?: number[]
  /** Modules of the to-dos that open this page. */
  modules?: number[]
  /** For documents under approval: the `Type` of the messages that open this page. */
  document?: number
  /** Types of the QR codes that open this page. */
  scans?: string[]
}

/**
 * What a business area keeps on the phone, and which pages show its records. Each module in "src/areas" exports an area
 * as default, and needs no registration. All areas are loaded together, so they must not import pages or whole
 * services. What an area synchronises is defined in "src/sync/areas".
 */
export interface Area {
  /** Kinds of drafts, by name. Pages use the name to list only one kind. */
  drafts?: Record<string, DraftKind<never>>
  /** Tables of unsent work, by name. Tables missing here are still counted and cleared. */
  unsentTables?: Record<string, UnsentWorkTable<never>>
  /** Storage keys that are removed when the user clears the cache. */
  cacheKeys?: string[]
  pages?: RecordPage[]
}

/** Loads the areas only when they are needed: most web views never use them. */
export const loadApplicationAreas = async (): Promise<Area[]> => (await import('./all')).allApplicationAreas
