import { shell, type WebView } from '@shell'
import { logFailure } from '@/app/failureLog'
import { reloadRecordOnAllPages } from '@/app/recordChange'
import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import type { RecordAction } from '@/components/detail'
import type { Loader } from '@/components/list'
import { NativeUtil } from '@/native'
import { createTapGuard, runUntilDismissed } from '@/native/waiting'
import { APPROVAL_STEP } from '@/services/workflow'
import { assertNoNewDocumentEvents, lastDocumentEventId } from '@/services/workflow/happenings'
import { ChangedByOthersError } from '@/sync/seen'
import { isChooserOpen } from '../choose'
import type { ShownDocument } from './document'

export const documentChangedText = ({ message }: ChangedByOthersError) => `${message}，请先核对单据`

export const lacksRequiredAttachment = (groups: readonly AttachmentGroup[]) =>
  groups.some(({ IsMust, list }) => IsMust && !list?.some(({ IsDeleted }) => !IsDeleted))

interface DecisionOptions<Record> {
  detail: Loader<ShownDocument<Record>>
  /** The document's id. */
  id: string
  /** The route of the document's page, which is told about the decision. */
  page: string
  /** The toast when a required attachment is missing. */
  missing?: string
  /** Called before a decision, to check and save what the user has entered on the page. False stops the decision. */
  prepare?: (document: ShownDocument<Record>, status: number) => Promise<boolean> | boolean
  /** Calls `prepare` before the check for required attachments instead of after it. */
  preparesFirst?: boolean
  /** Additional parameters for the page on which the user writes his opinion. */
  more?: (document: ShownDocument<Record>) => object
  /** Opens the document's form. */
  edit: (record: Record) => WebView
}

/**
 * The buttons to approve or reject a document; its author can resubmit or edit it instead. Empty if it isn't the user's
 * turn.
 */
export function approvalActions<Record>({
  detail,
  id,
  page,
  missing = '请添加必填附件',
  prepare,
  preparesFirst,
  more,
  edit,
}: DecisionOptions<Record>): RecordAction[] {
  const shown = detail.data
  if (!shown?.approval.workFlowShow) return []
  const once = createTapGuard()
  const seen = lastDocumentEventId(shown.infos)

  /**
   * True if the document has a new approval step that the user hasn't seen; it is then reloaded. If the steps can't be
   * read now, returns false: the opinion page checks them again.
   */
  async function isOvertaken(): Promise<boolean> {
    try {
      await assertNoNewDocumentEvents(id, seen)
    } catch (error) {
      if (!(error instanceof ChangedByOthersError)) {
        logFailure(error)
        return false
      }
      shell.toast(documentChangedText(error))
      reloadRecordOnAllPages(id)
      return true
    }
    return false
  }

  function hasFiles() {
    if (!lacksRequiredAttachment(shown!.groups)) return true
    // Reloads, since the author may have attached the file meanwhile. Not after `prepare`: the user would have to
    // confirm his entries again.
    if (!preparesFirst) detail.reload()
    shell.toast(missing)
    return false
  }

  async function decide(Status: number) {
    // If the last reload failed, the document may have moved on: the tap loads it again instead of deciding on a step
    // that the user hasn't seen.
    if (detail.failure) return detail.retry()
    if (prepare && (await runUntilDismissed(isOvertaken)) !== false) return
    const isPrepared = async () => (await prepare?.(shown!, Status)) !== false
    for (const holds of preparesFirst ? [isPrepared, hasFiles] : [hasFiles, isPrepared]) if (!(await holds())) return
    // Stops if the user has closed the waiting layer of a slow `prepare` and opened a chooser: he is still correcting
    // the document.
    if (isChooserOpen()) return
    const { FlowID, routeList } = shown!.approval
    if (Status === APPROVAL_STEP.REJECTED) NativeUtil.storage('routeList', routeList)
    NativeUtil.openPage('communicate', { FlowID, Status, page, document: id, seen, ...more?.(shown!) })
  }
  const decideOnce = (status: number) => once(() => decide(status))

  /** Doesn't reload again if the form was submitted: its event has already started a reload. */
  const reloadOnce = () => {
    if (!detail.loading) detail.reload()
  }

  return shown.approval.workFlowNodeShow
    ? [
        { text: '重新发起', run: () => decideOnce(APPROVAL_STEP.STARTED) },
        { text: '编辑', run: () => edit(shown.record).on('close', reloadOnce), isPlain: true },
      ]
    : [
        { text: '审批通过', run: () => decideOnce(APPROVAL_STEP.APPROVED) },
        { text: '审批不通过', run: () => decideOnce(APPROVAL_STEP.REJECTED), isRefusal: true },
      ]
}
