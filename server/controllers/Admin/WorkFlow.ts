import { randomUUID } from 'node:crypto'
import type { FileItem } from '../../../src/services/attachments'
import { action, refuse, type SignedCall, slashTime } from '../../action'
import { fileItems } from '../../work/attachments'
import { decide, replacePerson } from '../../work/workflow/decisions'
import { commonInfos, flows } from '../../work/workflow/flows'
import { listApprovals } from '../../work/workflow/lists'

interface Change {
  FlowID: string
  FileItemList: FileItem[]
}

function removeFile({ store, asker }: SignedCall<Change>, ID: string) {
  const item = store.table(fileItems).get(ID) ?? refuse('附件已被删除')
  if (item.CreaterID !== asker.account.ID) refuse('只能删除自己上传的附件')
  store.table(fileItems).remove(ID)
}

function addFile({ store, asker }: SignedCall<Change>, item: FileItem, BusinessTableID: string) {
  const { ID: CreaterID, UserName: CreaterName } = asker.account
  store.table(fileItems).put({
    ...item, ID: randomUUID(), BusinessTableID, CreaterID, CreaterName, CreateTime: slashTime(), IsDeleted: 0,
  })
}

/** Adds attachments to the record of a running approval, or removes them. */
export const UpdateCommonInfo = action<Change>(call => {
  const { FlowID, FileItemList } = call.content
  const flow = call.store.table(flows).get(FlowID) ?? refuse('审批流程不存在')
  for (const item of FileItemList ?? []) {
    if (!item.ID) addFile(call, item, flow.BusinessTableID)
    else if (item.IsDeleted) removeFile(call, item.ID)
  }
})

export const GetCommonFileItemList = action<{ BusinessTableID: string }>(({ content, store }) =>
  commonInfos(store, content.BusinessTableID).FileItemList!.sort((one, other) => (one.Number ?? 0) - (other.Number ?? 0)))

export const GetCommonInfos = action<string>(({ content, store }) => commonInfos(store, content))
export const GetWorkFlowPage = action(listApprovals)
export const UpdateWorkFlow = action(decide)
export const UpdateWorkFlowNode = action(replacePerson)
