import type { FileItem } from '../../../src/services/attachments'
import { action, throwRefusal, type SignedCall } from '../../action'
import { performOnce } from '../../company/receipts'
import { addAttachment, documentAttachments } from '../../work/attachments'
import { decideApproval, replaceApprover } from '../../work/workflow/decisions'
import { readApprovalFields, approvalFlows, ApprovalFlowStatus } from '../../work/workflow/flows'
import { listApprovals } from '../../work/workflow/lists'

interface Change {
  FlowID: string
  FileItemList: FileItem[]
}

function removeFile({ store, asker }: SignedCall<Change>, ID: string, BusinessTableID: string) {
  const item = store.table(documentAttachments).get(ID) ?? throwRefusal('附件已被删除')
  if (item.BusinessTableID !== BusinessTableID) throwRefusal('附件不属于此单据')
  if (item.CreaterID !== asker.account.ID) throwRefusal('只能删除自己上传的附件')
  store.table(documentAttachments).remove(ID)
}

/** Lets the current approver add attachments to a document, or remove those that he has uploaded himself. */
export const UpdateCommonInfo = action<Change>((call) => {
  const {
    content: { FlowID, FileItemList },
    store,
    asker,
  } = call
  const flow = store.table(approvalFlows).get(FlowID) ?? throwRefusal('审批流程不存在')
  if (flow.Status !== ApprovalFlowStatus.running || flow.CurrentAccountID !== asker.account.ID)
    throwRefusal('当前不是您的审批环节，请刷新')
  performOnce(call, `attachments ${FlowID}`, () => {
    for (const item of FileItemList ?? []) {
      if (!item.ID) addAttachment(call, flow.BusinessTableID, item)
      else if (item.IsDeleted) removeFile(call, item.ID, flow.BusinessTableID)
    }
  })
})

export const GetCommonFileItemList = action<{ BusinessTableID: string }>(({ content, store }) =>
  readApprovalFields(store, content.BusinessTableID).FileItemList!.sort(
    (one, other) => (one.Number ?? 0) - (other.Number ?? 0),
  ),
)

export const GetCommonInfos = action<string>(({ content, store }) => readApprovalFields(store, content))
export const GetWorkFlowPage = action(listApprovals)
export const UpdateWorkFlow = action(decideApproval)
export const UpdateWorkFlowNode = action(replaceApprover)
