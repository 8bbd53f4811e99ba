import { shell, type WebView } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { AttachmentGroup } from '@/components/AttachmentList/groups'
import type { Action } from '@/components/detail'
import type { Loader } from '@/components/list'
import { NativeUtil } from '@/native'
import { forOneTap, whileWanted } from '@/native/waiting'
import { FLOW_ACTION } from '@/services/workflow'
import { assertDocumentSeen, seenInfos } from '@/services/workflow/happenings'
import { Overtaken } from '@/sync/seen'
import { isChoosing } from '../choose'
import type { ShownDocument } from './document'

export const recheckText = ({ message }: Overtaken) => `${message}，请先核对单据`

export const lacksFile = (groups: readonly AttachmentGroup[]) =>
  groups.some(({ IsMust, list }) => IsMust && !list?.some(({ IsDeleted }) => !IsDeleted))

interface Deciding<Record> {
  detail: Loader<ShownDocument<Record>>
  /** Of the document. */
  id: string
  /** The route of the page, which hears of the decision. */
  page: string
  /** Said when a file is missing that must be attached. */
  missing?: string
  /** Checks and saves what belongs to this kind of document; false stops the decision. */
  prepare?: (document: ShownDocument<Record>, status: number) => Promise<boolean> | boolean
  /** That comes before the look at the files. */
  preparesFirst?: boolean
  /** What the page of the opinion gets to know besides. */
  more?: (document: ShownDocument<Record>) => object
  /** Opens the form of the document. */
  edit: (record: Record) => WebView
}

/** What the user can do with a document whose turn is his. */
export function decisionsOf<Record>({
  detail,
  id,
  page,
  missing = '请添加必填附件',
  prepare,
  preparesFirst,
  more,
  edit,
}: Deciding<Record>): Action[] {
  const shown = detail.data
  if (!shown?.approval.workFlowShow) return []
  const once = forOneTap()
  const seen = seenInfos(shown.infos)

  /** Preparing the document may change it. What can't be read now is read again when the decision is sent. */
  async function isOvertaken(): Promise<boolean> {
    try {
      await assertDocumentSeen(id, seen)
    } catch (error) {
      if (!(error instanceof Overtaken)) {
        logFailure(error)
        return false
      }
      shell.toast(recheckText(error))
      detail.reload()
      return true
    }
    return false
  }

  function hasFiles() {
    if (!lacksFile(shown!.groups)) return true
    // Its author may have attached it since the page was opened. What was prepared would be asked for anew.
    if (!preparesFirst) detail.reload()
    shell.toast(missing)
    return false
  }

  async function decide(Status: number) {
    // What stands here may have been decided already, and the next step may be his, too: this tap isn't meant for that one.
    if (detail.failure) return detail.retry()
    if (prepare && (await whileWanted(isOvertaken)) !== false) return
    const isPrepared = async () => (await prepare?.(shown!, Status)) !== false
    for (const holds of preparesFirst ? [isPrepared, hasFiles] : [hasFiles, isPrepared]) if (!(await holds())) return
    // Whoever has put a slow preparation away corrects something by now, and decides once he has done so.
    if (isChoosing()) return
    const { FlowID, routeList } = shown!.approval
    if (Status === FLOW_ACTION.REJECT) NativeUtil.storage('routeList', routeList)
    NativeUtil.openPage('communicate', { FlowID, Status, page, document: id, seen, ...more?.(shown!) })
  }
  const decideOnce = (status: number) => once(() => decide(status))

  /** The form that was sent has asked for it already. */
  const reloadOnce = () => {
    if (!detail.loading) detail.reload()
  }

  return shown.approval.workFlowNodeShow
    ? [
        { text: '重新发起', run: () => decideOnce(FLOW_ACTION.RELAUNCH) },
        { text: '编辑', run: () => edit(shown.record).on('close', reloadOnce), isPlain: true },
      ]
    : [
        { text: '审批通过', run: () => decideOnce(FLOW_ACTION.APPROVE) },
        { text: '审批不通过', run: () => decideOnce(FLOW_ACTION.REJECT), isRefusal: true },
      ]
}
