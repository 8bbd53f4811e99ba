import {
  type DocumentValues,
  approverCheck,
  createFilledFieldCheck,
  createRequiredAttachmentsCheck,
  createPersonForEachRoleCheck,
  createNonZeroFieldCheck,
  createMatchingTaxTotalCheck,
  checkOnlyWhenSubmitted,
} from '@/components/approval'
import type { FormCheck } from '@/components/form'
import type { ChangeNotice, ChangeType } from '@/services/changeOrders'
import { todayText } from '@/utils'
import { CHANGE_TYPE_SETTINGS } from './kinds'

const MAX_NAME_LENGTH = 60

export const emptyChangeNotice = (ChangeType: ChangeType): ChangeNotice => ({
  IncContractID: null,
  ContractName: null,
  PartyBID: null,
  PartyBName: null,
  ChangeName: null,
  ChangeCategoryID: null,
  ChangeCategoryName: null,
  ChangeReasonsID: null,
  ChangeReasons: null,
  RelatedMajorsID: null,
  RelatedMajors: null,
  ProposedStageID: null,
  ProposedStage: null,
  DeclaredAmount: null,
  ChangeType,
  IsNeedCompleteConfirm: 1,
  DeclarationTime: todayText(),
  PlanCompleteDate: null,
  PositionDesciption: null,
  ChangeContent: null,
  DetaileReasons: null,
  workFlowAccountNameIds: '',
  workFlowAccountNameStr: '',
  ImgUrl: null,
  ProID: null,
  ProName: null,
  ProOrgID: null,
  ...CHANGE_TYPE_SETTINGS[ChangeType].notice.fields,
})

export const needsCompletionDate = (type: ChangeType, { IsNeedCompleteConfirm }: ChangeNotice) =>
  !CHANGE_TYPE_SETTINGS[type].notice.asksForCompletion || Boolean(IsNeedCompleteConfirm)

/** The first check that fails shows its message, so the order of the checks matters. */
export function changeNoticeFormChecks(
  type: ChangeType,
  hasTaxes: () => boolean,
): FormCheck<DocumentValues<ChangeNotice>>[] {
  const needs = createNonZeroFieldCheck<ChangeNotice>
  const {
    hasRoles,
    notice: { amount, hasOneContract, asksForCompletion },
  } = CHANGE_TYPE_SETTINGS[type]
  return [
    [({ record }) => record.ChangeName, '请输入变更名称', 'ChangeName'],
    [({ record }) => (record.ChangeName ?? '').length <= MAX_NAME_LENGTH, '变更名称字数在60字内', 'ChangeName'],
    needs('IncContractID', '请输入对应合同'),
    ...(hasOneContract ? [needs('PartyBID', '该合同下未查询到乙方单位信息', 'IncContractID')] : []),
    needs('ChangeCategoryID', '请输入变更类型'),
    needs('ChangeReasonsID', '请输入变更原因'),
    needs('RelatedMajorsID', '请输入涉及专业'),
    needs('ProposedStageID', '请输入施工阶段'),
    createFilledFieldCheck<ChangeNotice>('DeclaredAmount', `请输入${amount.name}`),
    ...(asksForCompletion
      ? [
          checkOnlyWhenSubmitted<ChangeNotice>(
            ({ record }) => !needsCompletionDate(type, record) || record.PlanCompleteDate,
            '请输入预计完工日期',
            'PlanCompleteDate',
          ),
        ]
      : []),
    needs('PositionDesciption', '请输入变更部位'),
    ...(asksForCompletion
      ? []
      : [needs('PlanStartDate', '请输入预计开工日期'), needs('PlanCompleteDate', '请输入预计完工日期')]),
    needs('ChangeContent', '请输入变更内容'),
    needs('DetaileReasons', '请输入变更详情原因'),
    createPersonForEachRoleCheck(() => hasRoles),
    approverCheck,
    createRequiredAttachmentsCheck(),
    createMatchingTaxTotalCheck(
      hasTaxes,
      ({ DeclaredAmount }) => DeclaredAmount,
      `税目明细总金额与${amount.name}不一致`,
      'DeclaredAmount',
    ),
  ]
}
