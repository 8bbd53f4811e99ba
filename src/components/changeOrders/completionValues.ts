import { signedInUser } from '@/app/permissions'
import {
  type DocumentValues,
  approverCheck,
  createFilledFieldCheck,
  createRequiredAttachmentsCheck,
  createPersonForEachRoleCheck,
  createNonZeroFieldCheck,
  checkOnlyWhenSubmitted,
} from '@/components/approval'
import type { FormCheck } from '@/components/form'
import type { CompletionBillLine, ChangeType, ChangeCompletion } from '@/services/changeOrders'
import { todayText } from '@/utils'
import { CHANGE_TYPE_SETTINGS } from './kinds'

/** A completion as its form holds it, with the bill. */
export interface CompletionDraft extends ChangeCompletion {
  bill: CompletionBillLine[]
  removedBill: CompletionBillLine[]
  /** 0 if another completion has used the order already. */
  isOrderFree: number | null
}

export const emptyChangeCompletion = (ChangeType: ChangeType): CompletionDraft => ({
  EngineeringContactID: null,
  ChangeName: null,
  SynergyCommandID: null,
  SynergyCommandName: null,
  PartyBOrgID: null,
  PartyBName: null,
  ChangeType,
  DeclaredAmount: null,
  ChangeDesciption: null,
  CompleteDescribe: null,
  CreaterName: signedInUser()?.UserName ?? '',
  DeclarationTime: todayText(),
  ConstructionStartTime: null,
  ConstructionEndTime: null,
  workFlowAccountNameIds: '',
  workFlowAccountNameStr: '',
  ProID: null,
  ProName: null,
  ProOrgID: null,
  bill: [],
  removedBill: [],
  isOrderFree: 1,
  ...CHANGE_TYPE_SETTINGS[ChangeType].completion.fields,
})

export const ORDER_ALREADY_USED_TEXT = '该笔完工单已在成本系统中发起，请忽重复提交'

const isComplete = ({ Content, UnitName, EntryNumber }: CompletionBillLine) =>
  Content && UnitName && Number(EntryNumber) !== 0

/** The first check that fails shows its message, so the order of the checks matters. */
export function changeCompletionFormChecks(type: ChangeType): FormCheck<DocumentValues<CompletionDraft>>[] {
  const needs = createNonZeroFieldCheck<CompletionDraft>
  const {
    hasRoles,
    completion: { takesNewestOrder, needsDescription, asksForCosts },
  } = CHANGE_TYPE_SETTINGS[type]
  const hasCosts = ({ IsProduceCost }: ChangeCompletion) => !asksForCosts || IsProduceCost
  return [
    ...(takesNewestOrder
      ? [[({ record }: DocumentValues<CompletionDraft>) => record.isOrderFree, ORDER_ALREADY_USED_TEXT] as const]
      : []),
    [({ record }) => record.ChangeName, '请输入对应工程联系单', 'ChangeName'],
    [({ record }) => record.SynergyCommandID, '请输入指令单', 'SynergyCommandID'],
    createFilledFieldCheck<CompletionDraft>('DeclaredAmount', '请输入申报金额（含税）'),
    needs('ConstructionStartTime', '请输入施工开始日期'),
    needs('ConstructionEndTime', '请输入施工结束日期'),
    ...(needsDescription ? [needs('ChangeDesciption', '请输入变更前完成情况说明', 'ChangeName')] : []),
    needs('CompleteDescribe', '请输入完工情况描述'),
    createPersonForEachRoleCheck(() => hasRoles),
    approverCheck,
    createRequiredAttachmentsCheck(),
    ...(asksForCosts
      ? [
          checkOnlyWhenSubmitted<CompletionDraft>(
            ({ record }) => !hasCosts(record) || record.bill.length,
            '至少添加一个工程量清单',
            'bill',
          ),
        ]
      : []),
    checkOnlyWhenSubmitted(
      ({ record }) => !hasCosts(record) || record.bill.every(isComplete),
      '请完整输入工程量清单',
      'bill',
    ),
  ]
}
