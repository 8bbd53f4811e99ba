import { type Action, action, type SignedCall } from '../action'
import type { TableDefinition } from '../store/table'
import { parseTime } from '../times'
import { projectsOfOrganisation } from './access'
import { contractors, memberships } from './records'

export type ChangesRequest = Record<string, unknown> | null

type Changed<Row> = Row & { IsDeleted: boolean }

/**
 * When the phone last downloaded this data, in ms; null for a first download. Phones send it in one of these fields.
 */
export const lastDownloadTime = (content: ChangesRequest) =>
  parseTime(content?.LastUpdateTime ?? content?.UpdateTime ?? content?.UpdateTimeStart)

/**
 * An action that returns rows of the requested projects on which the user works: those that have changed since the
 * phone's last download, deleted ones included; in a first download all that exist.
 */
export function projectChangesAction<Row extends object>(table: TableDefinition<Row>, projectField: keyof Row): Action {
  return action<ChangesRequest>(({ content, store, asker }) => {
    const named = new Set((content?.ProjectGuidList ?? content?.ProjectIDList) as string[] | undefined)
    const mine = new Set<unknown>(projectsOfOrganisation(store, asker.organisation).map(({ ProID }) => ProID))
    return store
      .table(table)
      .changedSince(lastDownloadTime(content))
      .filter((row) => mine.has(row[projectField]) && named.has(row[projectField] as string))
  })
}

/**
 * An action that returns the rows of a shared list that have changed since the phone's last download. The request
 * content is the time of that download, or a record that contains it.
 */
export function sharedListChangesAction<Row extends object>(table: TableDefinition<Row>): Action {
  return action<string | ChangesRequest>(({ content, store }) =>
    store.table(table).changedSince(typeof content === 'string' ? parseTime(content) : lastDownloadTime(content)),
  )
}

/**
 * The rows of the user's projects that have changed since his last download, and all rows of projects that he or his
 * firm has joined since.
 */
export function changedRowsForUser<Row extends object>(
  { content, store, asker }: SignedCall<ChangesRequest>,
  table: TableDefinition<Row>,
  projectField: keyof Row,
): Changed<Row>[] {
  const since = lastDownloadTime(content)
  const mine = new Set<unknown>(projectsOfOrganisation(store, asker.organisation).map(({ ProID }) => ProID))
  const isNew = store
    .table(memberships)
    .changedSince(since)
    .some(({ MembershipID }) => MembershipID === asker.membership.MembershipID)
  const joined = new Set<unknown>(
    store.whole
      .table(contractors)
      .changedSince(since)
      .filter(({ OrgID, IsDeleted }) => OrgID === asker.organisation.id && !IsDeleted)
      .map(({ ProID }) => ProID),
  )
  const changed = store.table(table).changedSince(since)
  const older =
    since === null
      ? []
      : store
          .table(table)
          .all()
          .filter((row) => isNew || joined.has(row[projectField]))
          .map((row) => ({ ...row, IsDeleted: false }))
  const key = table.key
  return [...new Map([...older, ...changed].map((row) => [row[key], row])).values()].filter((row) =>
    mine.has(row[projectField]),
  )
}

/** All rows of projects that the user's firm has left since his last download, so that phones can delete them. */
export function rowsOfLeftProjects<Row extends object>(
  { content, store, asker }: SignedCall<ChangesRequest>,
  table: TableDefinition<Row>,
  projectField: keyof Row,
): Readonly<Row>[] {
  const left = new Set<unknown>(
    store.whole
      .table(contractors)
      .changedSince(lastDownloadTime(content))
      .filter(({ OrgID, IsDeleted }) => OrgID === asker.organisation.id && IsDeleted)
      .map(({ ProID }) => ProID),
  )
  return left.size
    ? store.whole
        .table(table)
        .all()
        .filter((row) => left.has(row[projectField]))
    : []
}
