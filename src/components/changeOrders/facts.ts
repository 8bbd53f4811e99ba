import { type ChangeType, clerkNameWithPhone, DESIGN_CHANGE, SITE_VISA } from '@/services/changeOrders'
import { amountText, percentText } from '@/components/approval'
import type { Fact } from '@/components/detail'
import type { TaxLine } from '@/services/workflow'
import { dayText } from '@/utils'
import type { ShownCompletion } from './completion'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import type { ShownChangeNotice } from './notice'

const unlessEmpty = (label: string, value: string | null | undefined): Fact[] => (value ? [[label, value]] : [])

const siteVisa = (notice: ShownChangeNotice, copied: string): Fact[] => [
  ['对应合同', notice.ContractName],
  ['变更名称', notice.ChangeName],
  ['变更单号', notice.ChangeNo],
  ['变更类型', notice.ChangeCategoryName],
  ['变更原因', notice.ChangeReasons],
  ['涉及专业', notice.RelatedMajors],
  ['变更部位施工阶段', notice.ProposedStage],
  ['供应商申报金额', Number(notice.DeclaredAmount) ? amountText(notice.DeclaredAmount) : ''],
  ['预计开工日期', dayText(notice.PlanStartDate)],
  ['预计完工日期', dayText(notice.PlanCompleteDate)],
  ['申报日期', dayText(notice.DeclarationTime)],
  ['变更部位实施情况', notice.PositionDesciption],
  ['变更内容', notice.ChangeContent],
  ['详细原因', notice.DetaileReasons],
  ...unlessEmpty('抄送人', copied),
  ...(notice.clerk?.AccountName ? [['甲方项目资料员', clerkNameWithPhone(notice.clerk)] as const] : []),
  ['材料已购', notice.IsPurchase ? '是' : '否'],
]

const designChange = (notice: ShownChangeNotice, copied: string): Fact[] => [
  ['对应合同：', notice.ContractName],
  ['对应变更：', notice.ChangeName],
  ['变更单号：', notice.ChangeNo],
  ['变更类型：', notice.ChangeCategoryName],
  ['变更原因：', notice.ChangeReasons],
  ['涉及专业：', notice.RelatedMajors],
  ['变更部位施工阶段：', notice.ProposedStage],
  ['申报金额：', amountText(notice.DeclaredAmount)],
  ...(notice.IsNeedCompleteConfirm ? [['预计完工日期：', dayText(notice.PlanCompleteDate)] as const] : []),
  ['申报日期：', dayText(notice.CreateTime)],
  ['变更部位实施情况：', notice.PositionDesciption],
  ['变更内容：', notice.ChangeContent],
  ['详细原因：', notice.DetaileReasons],
  ...unlessEmpty('抄送人：', copied),
]

const noticeRows = { [SITE_VISA]: siteVisa, [DESIGN_CHANGE]: designChange }
export const changeNoticeFacts = (type: ChangeType, notice: ShownChangeNotice, copied: string) =>
  noticeRows[type](notice, copied)

/** Returns a row for each tax category, with its rate and its part of the amount. */
export function taxLineFacts(type: ChangeType, lines: readonly TaxLine[]): Fact[] {
  const [rate, amount] = CHANGE_TYPE_SETTINGS[type].notice.taxTexts
  return lines.map(({ TaxCategoryName, TaxRate, AssessAmountTax }) => [
    `${TaxCategoryName || ''}${rate}${percentText(TaxRate)}`,
    amount + amountText(AssessAmountTax),
  ])
}

/** The page highlights the row with this label. */
export const CONFIRMED_AMOUNT_LABEL = '完工确认金额'

export function changeCompletionFacts(type: ChangeType, completion: ShownCompletion, copied: string): Fact[] {
  const {
    folds,
    completion: { number },
  } = CHANGE_TYPE_SETTINGS[type]
  const facts: Fact[] = [
    ['对应合同', completion.ContractName],
    ['变更名称', completion.ChangeName],
    [number, completion.CompleteNo],
    ['乙方单位', completion.PartyBName],
    ['申报金额', amountText(completion.DeclaredAmount)],
    [CONFIRMED_AMOUNT_LABEL, completion.ConfirmAmount ? amountText(completion.ConfirmAmount) : ''],
    ['施工开始日期', dayText(completion.ConstructionStartTime)],
    ['施工结束日期', dayText(completion.ConstructionEndTime)],
    ['变更部位实施情况', completion.ChangeDesciption],
    ['变更内容', completion.ChangeContent],
    ['详细原因', completion.DetaileReasons],
    ['完工情况描述', completion.CompleteDescribe],
    ...unlessEmpty('抄送人', copied),
    ...(completion.clerk?.AccountName ? [['甲方项目资料员', clerkNameWithPhone(completion.clerk)] as const] : []),
  ]
  return facts.map(([label, value]) => [folds ? label : `${label}：`, value])
}
