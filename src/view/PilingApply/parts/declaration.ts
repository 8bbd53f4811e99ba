import type { ShownDocument } from '@/components/approval'
import { NativeUI } from '@/native/ui'
import { DOCUMENT_STATUS } from '@/services/workflow'

/** Names what may be attached to a declaration. */
export const ITEM_NAME = '桩基记录申报审批'

/** Null when the user has thought better of it. */
export const askCount = () => NativeUI.showInput('请输入图纸总桩数', 'number').catch(() => null)

const NOT_ACTED: readonly unknown[] = [0, 1]

/** Its author can take a declaration back until the first of those who confirm it has acted. */
export function mayRevoke({
  record,
  infos,
  approval,
}: Pick<ShownDocument<{ Status: number }>, 'record' | 'infos' | 'approval'>): boolean {
  const first = infos.RouteLogList?.[1]
  return (
    approval.workFlowNodeShow &&
    record.Status !== DOCUMENT_STATUS.DRAFT &&
    record.Status !== DOCUMENT_STATUS.VOID &&
    NOT_ACTED.includes(first?.Status)
  )
}
