/*
 * Lists a project's change notices or completions as rows of one common shape, and counts them. A
 * row builder reads the documents of one project and change type, and adds whether the approval is
 * overdue and whether a price is awaited. The filters then run on these finished rows, and the
 * page is cut last. A list and its counts share the row builders and `meets`, so both rest on the
 * same rows until the quick filter narrows the list.
 */
import type { ChangeOrderRow } from '../../src/services/changeOrders/records'
import { APPROVAL_DOCUMENT_STATUS } from '../../src/services/workflow/records'
import { isTrueFlag } from '../../src/utils/flags'
import { createPagedResult, parseTime, type SignedCall } from '../action'
import { isInIdList, compareNewestFirst } from '../company/lists'
import type { Store } from '../store/store'
import { changeNotices, changeCompletions, type StoredNotice } from './changeOrders'
import { type ApprovalFlow, approvalFlows, isApprovalOverdue } from './workflow/flows'

interface Wish {
  ProID?: string
  ChangeType?: number
  /** Quick filter. 1: overdue. 2: the asker's own. 3: waiting for a price. */
  Type?: number
  KeyWord?: string
  ChangeCategoryID?: string
  RelatedMajorsID?: string
  DeclarationTimeStart?: string
  DeclarationTimeEnd?: string
  Status?: string | number
  Deadline?: unknown
  WorkDayEnum?: unknown
}

/**
 * Rows of both lists have this shape, so that `meets` and `isOfKind` can work on either.
 */
type Listed = ChangeOrderRow &
  Pick<StoredNotice, 'ChangeNo' | 'ChangeCategoryID' | 'RelatedMajorsID'> & {
    waitsForPrice: boolean
    /** The completion's own number; not set for a notice. */
    CompleteNo?: string
  }

const QUICK_FILTER = { OVERDUE: 1, MINE: 2, PRICE: 3 } as const
/**
 * A completion in this status marks its own row as waiting for a price and, through the set in
 * `noticeRows`, also the row of its notice.
 */
const WAITS_FOR_PRICE = 4

/**
 * Built once for each request, so that the rows need no search of their own. If two flows named
 * the same document, the later one would win.
 */
const flowsByDocument = (store: Store) =>
  new Map(
    store
      .table(approvalFlows)
      .all()
      .map((flow): [string, ApprovalFlow] => [flow.BusinessTableID, flow]),
  )

/** A draft is only shown to its author. */
const isShown = ({ Status, CreaterID }: { Status: number; CreaterID: string }, accountID: string) =>
  Status !== APPROVAL_DOCUMENT_STATUS.DRAFT || CreaterID === accountID

/**
 * Gives the fields that both kinds of rows take from the notice. A completion row spreads them
 * first and then puts its own status, author, image and date over them.
 */
function listed(notice: StoredNotice): Omit<Listed, 'IsOver' | 'waitsForPrice'> {
  const { EngineeringContactID, Status, CreaterID, ImgUrl = null, ChangeNo, ChangeCategoryID, RelatedMajorsID } = notice
  return {
    EngineeringContactID,
    Status,
    CreaterID,
    ImgUrl,
    ChangeNo,
    ChangeCategoryID,
    RelatedMajorsID,
    DeclarationTime: notice.DeclarationTime ?? '',
    ChangeName: notice.ChangeName ?? '',
    ContractName: notice.ContractName ?? '',
  }
}

/**
 * Sorts a copy, since `sort` would reorder the array that was passed in.
 */
const latestFirst = <Row extends { CreateTime: string }>(rows: readonly Row[]) =>
  [...rows].sort(compareNewestFirst(({ CreateTime }) => CreateTime))

/**
 * `limit` is what remains of the filter without project and type; `isApprovalOverdue` gets it with
 * `Deadline` and `WorkDayEnum`.
 */
function noticeRows({ store, content: { ProID, ChangeType, ...limit }, asker }: SignedCall<Wish>): Listed[] {
  const running = flowsByDocument(store)
  // Collects the notices once, so that the completions aren't searched again for each row.
  const priced = new Set(
    store
      .table(changeCompletions)
      .all()
      .filter(({ Status }) => Status === WAITS_FOR_PRICE)
      .map((each) => each.EngineeringContactID),
  )
  return latestFirst(store.table(changeNotices).all())
    .filter((each) => each.ProID === ProID && each.ChangeType === ChangeType && isShown(each, asker.account.ID))
    .map((notice) => {
      // A notice without a flow, for example one that was never submitted, is not overdue.
      const flow = running.get(notice.EngineeringContactID)
      return {
        ...listed(notice),
        IsOver: Boolean(flow && isApprovalOverdue(flow, limit)),
        waitsForPrice: priced.has(notice.EngineeringContactID),
      }
    })
}

function completionRows({ store, content: { ProID, ChangeType, ...limit }, asker }: SignedCall<Wish>): Listed[] {
  const running = flowsByDocument(store)
  return latestFirst(store.table(changeCompletions).all())
    .filter((each) => each.ProID === ProID && each.ChangeType === ChangeType && isShown(each, asker.account.ID))
    .flatMap((completion) => {
      const { EngineeringCompleteID, CompleteNo, Status, CreaterID, ImgUrl = null, DeclarationTime } = completion
      const notice = store.table(changeNotices).get(completion.EngineeringContactID ?? '')
      const flow = running.get(EngineeringCompleteID)
      // A completion whose notice isn't found is left out, because the names in its row come from
      // the notice.
      return notice
        ? [
            {
              ...listed(notice),
              EngineeringCompleteID,
              CompleteNo,
              Status,
              CreaterID,
              ImgUrl,
              DeclarationTime: DeclarationTime ?? '',
              IsOver: Boolean(flow && isApprovalOverdue(flow, limit)),
              waitsForPrice: Status === WAITS_FOR_PRICE,
            },
          ]
        : []
    })
}

/**
 * All limits must hold together, and a limit that isn't set lets the row pass. The key word only
 * has to occur in one of the four texts. Both ends of the period are included.
 */
function meets(row: Listed, wish: Wish): boolean {
  const { KeyWord, ChangeCategoryID, RelatedMajorsID, DeclarationTimeStart, DeclarationTimeEnd, Status } = wish
  // A row without a readable date counts as time 0: a later start excludes it, while a later end
  // alone keeps it.
  const time = parseTime(row.DeclarationTime) ?? 0
  return (
    (!KeyWord ||
      [row.ContractName, row.ChangeName, row.ChangeNo, row.CompleteNo].some((text) => text?.includes(KeyWord))) &&
    (!ChangeCategoryID || row.ChangeCategoryID === String(ChangeCategoryID)) &&
    (!RelatedMajorsID || isInIdList(row.RelatedMajorsID, String(RelatedMajorsID))) &&
    (!DeclarationTimeStart || time >= (parseTime(DeclarationTimeStart) ?? 0)) &&
    (!DeclarationTimeEnd || time <= (parseTime(DeclarationTimeEnd) ?? Infinity)) &&
    (!Status || row.Status === Number(Status))
  )
}

/**
 * An unknown or missing `Type` keeps each row.
 */
const isOfKind = (row: Listed, Type: number | undefined, accountID: string) =>
  Type === QUICK_FILTER.OVERDUE
    ? row.IsOver
    : Type === QUICK_FILTER.MINE
      ? row.CreaterID === accountID
      : Type === QUICK_FILTER.PRICE
        ? row.waitsForPrice
        : true

const rowsOf = { notices: noticeRows, completions: completionRows }

/**
 * Takes the kind first and returns the handler for it. Filtering comes before paging, so that
 * pages are cut from the matching rows only.
 */
export const listChangeOrders = (kind: keyof typeof rowsOf) => (call: SignedCall<Wish>) =>
  createPagedResult(
    rowsOf[kind](call).filter(
      (row) => meets(row, call.content) && isOfKind(row, call.content.Type, call.asker.account.ID),
    ),
    call.page,
  )

/** Counts the overdue change orders and those that wait for a price, whatever quick filter (`Type`) is set. */
export const countChangeOrders = (kind: keyof typeof rowsOf) => (call: SignedCall<Wish>) => {
  // A row that is overdue and also waits for a price counts in both figures.
  const rows = rowsOf[kind](call).filter((row) => meets(row, call.content))
  return {
    OverdueCount: rows.filter(({ IsOver }) => IsOver).length,
    ExactPriceCount: rows.filter(({ waitsForPrice }) => waitsForPrice).length,
  }
}

/** A project's approved notices that are marked as needing a completion. */
export function listChangeNoticesToComplete(
  { content, page, store }: SignedCall<{ ProID: string; ChangeName?: string | null }>,
  ChangeType: number,
) {
  const { ProID, ChangeName } = content
  // The type comes from the caller and not from the request. The name matches if it contains the
  // text that was sent.
  return createPagedResult(
    latestFirst(store.table(changeNotices).all()).filter(
      (notice) =>
        notice.ProID === ProID &&
        notice.ChangeType === ChangeType &&
        notice.Status === APPROVAL_DOCUMENT_STATUS.APPROVED &&
        isTrueFlag(notice.IsNeedCompleteConfirm) &&
        (notice.ChangeName ?? '').includes(ChangeName ?? ''),
    ),
    page,
  )
}
