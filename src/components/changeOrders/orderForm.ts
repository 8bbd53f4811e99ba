import type { Ref } from 'vue'
import { EventUtil } from '@/app/events'
import {
  copiedNames,
  type DocumentFormOptions,
  type DocumentValues,
  type FormNode,
  initiator,
  type loadedDocument,
  pictureOf,
  projectOf,
  rememberRoute,
  routeWithRoles,
  useApprovers,
  useDocumentForm,
} from '@/components/approval'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import type { ChangeType } from '@/services/changeOrders'
import { DOCUMENT_STATUS, type WorkFlowModel } from '@/services/workflow'
import { today } from '@/utils'
import { KINDS } from './kinds'

type OfProject = Parameters<typeof projectOf>[0] & object

/**
 * Updates a draft that is opened again: it gets the present roles and, for site visas, the current date. A submitted
 * document keeps both.
 */
export function reopened(
  type: ChangeType,
  document: ReturnType<typeof loadedDocument>,
  roles: readonly FormNode[],
  DeclarationTime: string | null,
) {
  const { isEdit, nodes } = document
  return {
    nodes: isEdit || (nodes.length && !roles.length) ? nodes : routeWithRoles(initiator(), roles, nodes),
    DeclarationTime: KINDS[type].isDatedAnew && !isEdit ? today() : DeclarationTime,
  }
}

/** The fields that a sent record takes from its document: status, project, copy recipients and cover picture. */
export const documentFields = (values: DocumentValues<OfProject>, flow: WorkFlowModel) => ({
  Status: values.wanted,
  ...projectOf(values.record),
  ...copiedNames(values),
  ...pictureOf(flow),
})

interface Options<Record extends object> extends Omit<
  DocumentFormOptions<Record>,
  'done' | 'free' | 'isStored' | 'texts'
> {
  /** The document's id; empty for a new document. */
  id: string
  /** The name under which the approvers are remembered for the next document. */
  route: string | undefined
  roles: Ref<FormNode[]>
  partyB: (record: Record) => string | null
  /** The toast if no party B is known yet. */
  noUnit?: string
}

/** What the forms of notices and completions have in common. */
export function useOrderForm<Record extends OfProject>(
  type: ChangeType,
  { id, route, roles, partyB, noUnit, ...options }: Options<Record>,
) {
  const { parent } = useQuery({ parent: 'text' })
  const { isSealed, tellsOpener, list } = KINDS[type]
  const hasRoles = () => roles.value.length > 0

  const form = useDocumentForm<Record>({
    ...options,
    isStored: Boolean(id),
    free: true,
    async agree(values) {
      if ((await options.agree?.(values)) === false) return false
      // `SealStatus` stays 1 when sending fails, even if the document is then saved as a draft.
      if (isSealed && values.wanted === DOCUMENT_STATUS.ON_SITE) Object.assign(values.record, { SealStatus: 1 })
      return true
    },
    done() {
      if (route) rememberRoute(route, form.values.nodes)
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
    approvers: useApprovers(values, {
      unit: () => ({ ProjectID: projectOf(values.record).ProID ?? '', OrgID: partyB(values.record) }),
      noUnit,
      hasRoles,
    }),
  }
}
