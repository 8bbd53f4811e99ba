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

/** A draft of a site visa takes up the roles and the day as they are now; what was submitted keeps both. */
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

/** What the record tells of its document when it is sent. */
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
  /** Of the stored document. */
  id: string
  /** Under this name the next document finds who confirmed this one. */
  route: string | undefined
  roles: Ref<FormNode[]>
  partyB: (record: Record) => string | null
  /** Said while there is no party B yet. */
  noUnit?: string
}

/** The form of a change's notice, or of its completion. */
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
      // It keeps that, also as a draft after an attempt that failed.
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
