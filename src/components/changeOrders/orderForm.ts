import type { Ref } from 'vue'
import { EventUtil } from '@/app/events'
import {
  copyRecipientFields,
  type DocumentFormOptions,
  type DocumentValues,
  type Approver,
  currentUserAsApprover,
  type formValuesOfDocument,
  coverPictureField,
  projectOfDocument,
  rememberApprovers,
  approversForRoles,
  useApproverEditor,
  useApprovalDocumentForm,
} from '@/components/approval'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import type { ChangeType } from '@/services/changeOrders'
import { APPROVAL_DOCUMENT_STATUS, type WorkFlowModel } from '@/services/workflow'
import { todayText } from '@/utils'
import { CHANGE_TYPE_SETTINGS } from './kinds'

type OfProject = Parameters<typeof projectOfDocument>[0] & object

/**
 * Updates a draft that is opened again: it gets the present roles and, for site visas, the current date. A submitted
 * document keeps its approvers and its date.
 */
export function updateReopenedDraft(
  type: ChangeType,
  document: ReturnType<typeof formValuesOfDocument>,
  roles: readonly Approver[],
  DeclarationTime: string | null,
) {
  const { isEdit, nodes } = document
  return {
    nodes: isEdit || (nodes.length && !roles.length) ? nodes : approversForRoles(currentUserAsApprover(), roles, nodes),
    DeclarationTime: CHANGE_TYPE_SETTINGS[type].isDatedAnew && !isEdit ? todayText() : DeclarationTime,
  }
}

/** The fields of a sent record for its status, project, copy recipients and cover picture. */
export const changeOrderDocumentFields = (values: DocumentValues<OfProject>, flow: WorkFlowModel) => ({
  Status: values.requestedStatus,
  ...projectOfDocument(values.record),
  ...copyRecipientFields(values),
  ...coverPictureField(flow),
})

interface Options<Record extends object> extends Omit<DocumentFormOptions<Record>, 'done' | 'isStored' | 'texts'> {
  /** The document's id; empty for a new document. */
  id: string
  /** The name under which the approvers are remembered for the next document. */
  route: string | undefined
  roles: Ref<Approver[]>
  partyB: (record: Record) => string | null
  /** The toast if no party B is known yet. */
  noFirmText?: string
}

/** What the forms of notices and completions have in common. */
export function useChangeOrderForm<Record extends OfProject>(
  type: ChangeType,
  { id, route, roles, partyB, noFirmText, ...options }: Options<Record>,
) {
  const { parent } = useQuery({ parent: 'text' })
  const { isSealed, tellsOpener, list } = CHANGE_TYPE_SETTINGS[type]
  const hasRoles = () => roles.value.length > 0

  const form = useApprovalDocumentForm<Record>({
    ...options,
    isStored: Boolean(id),
    async confirmSending(values) {
      if ((await options.confirmSending?.(values)) === false) return false
      // `SealStatus` stays 1 when sending fails, even if the document is then saved as a draft.
      if (isSealed && values.requestedStatus === APPROVAL_DOCUMENT_STATUS.ON_SITE)
        Object.assign(values.record, { SealStatus: 1 })
      return true
    },
    done() {
      if (route) rememberApprovers(route, form.values.nodes, projectOfDocument(form.values.record).ProID)
      const page = tellsOpener ? parent : list.page
      if (page) NativeUtil.triggerIn(page, EventUtil.ENUMS.REFRESH_LIST)
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    },
    texts: { sent: id ? '更新成功' : '上传成功', failed: () => undefined, offline: '网络错误' },
  })
  const { values } = form

  return {
    id,
    form,
    hasRoles,
    approvers: useApproverEditor(values, {
      projectAndFirm: () => ({ ProjectID: projectOfDocument(values.record).ProID ?? '', OrgID: partyB(values.record) }),
      noFirmText,
      hasRoles,
    }),
  }
}
