import { ref, shallowReactive } from 'vue'
import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import {
  dayOf, type DocumentForm, type DocumentValues, groupFiles, initiator, isOn, lacksFile, loadedDocument, needsEntry,
  projectOf, today, useApprovers, useDocumentForm, useTaxLines, whenSubmitted,
} from '@/components/approval'
import { choose } from '@/components/choose'
import { useAnswer } from '@/components/chooser'
import type { Check } from '@/components/form'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import type { IncContract, PilingDeclaration } from '@/services/contracts'
import {
  type BankCard, COST_DICTIONARIES, DeductionRegisterGetList, GetParameterSettingsExt, type ParameterSettingExt,
  ZavivivuvuGetBrankList,
} from '@/services/costDocuments'
import { GetOutputPaymentModel, type OutputPayment } from '@/services/outputPayments'
import {
  attachmentCategories, DOCUMENT_STATUS, GetParameter, SETTINGS, type TaxCategory, TaxDetailList, WorkFlowGetCommonInfos,
} from '@/services/workflow'
import { addUpTo, fixedText } from '@/utils/decimals'
import { type Attached, paymentBody } from './paymentBody'
import { chooseDeductions, ITEM_NAME } from './payments'

type Values = DocumentValues<OutputPayment>

const emptyPayment = (): OutputPayment => ({
  IncContractID: null, ContractName: null, PartyBOrgID: null, PartyBName: null, Theme: null, CumulativeOutputValue: null,
  PreCumulativeOutputValue: null, NewCumulativeOutputValue: null, ApplyAmount: null, ActualAmount: null, AfterActualAmount: null,
  CumulativePaymentRatio: null, DeclareTime: today(), DeclareExplain: null, Declarant: null, PaymentTypeID: null,
  PaymentTypeName: null, PaymentID: null, PaymentName: null, BankNumber: null, BankName: null, AccountName: null,
  ReceivingUnit: null, ProID: null, ProName: null, ProOrgID: null,
})

const needs = needsEntry<OutputPayment>

/** In the order in which they speak. */
const checksOf = (hasTaxes: () => boolean): Check<Values>[] => [
  needs('IncContractID', '请选择合同', '对应合同'),
  needs('Theme', '请输入申报主题', '申报主题'),
  needs('PaymentTypeID', '请选择款项类型', '款项类型'),
  needs('PaymentID', '请选择款项名称', '款项名称'),
  needs('CumulativeOutputValue', '累计产值（含税）', '累计产值(含税)'),
  needs('ApplyAmount', '本次申请金额（含税）', '本次申请金额(含税)'),
  needs('BankNumber', '请选择银行卡号', '银行卡号'),
  whenSubmitted(({ taxLines }) => !hasTaxes() || taxLines.length, '请添加税目明细'),
  whenSubmitted(({ nodes }) => nodes.length > 1, '至少添加一位现场确认人员'),
  whenSubmitted(({ record, taxLines }) => !hasTaxes()
    || addUpTo(record.ApplyAmount, taxLines.map(({ AssessAmountTax }) => AssessAmountTax)), '税目明细总金额与申请金额不一致'),
  whenSubmitted(({ groups }) => !lacksFile(groups), '请上传必传附件'),
]

/** What the record takes from its contract. */
export const contractFields = ({
  IncContractID, ContractName, PartyBID, PartyBName, SumPrice, LastCumulativeAmount = 0, ...contract
}: IncContract) => ({
  IncContractID, ContractName, PartyBOrgID: PartyBID, PartyBName, ReceivingUnit: PartyBName,
  PreCumulativeOutputValue: contract.LastCumulativeValue ?? null, NewCumulativeOutputValue: contract.NewOutputValue ?? null,
  ActualAmount: LastCumulativeAmount, AfterActualAmount: contract.AfterPaymentAmount ?? null,
  CumulativePaymentRatio: SumPrice ? fixedText((LastCumulativeAmount / SumPrice) * 100) : 0,
  BankNumber: '', BankName: '', AccountName: '',
})

/** The form works without what has failed, and the user knows it. */
const orTell = async <Result>(work: Promise<Result>, message: string, instead: Result): Promise<Result> => {
  try {
    return await work
  } catch {
    shell.toast(message)
    return instead
  }
}

async function choicesOf(ItemName: string) {
  const entries = GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName })
  return orTell(entries, `获取${ItemName}失败`, [] as ParameterSettingExt[])
}

function usePaymentSettings() {
  const types = ref<ParameterSettingExt[]>([])
  const names = ref<ParameterSettingExt[]>([])
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])

  async function readRules() {
    hasTaxes.value = isOn(await GetParameter({ ParameterID: SETTINGS.TAX_LINES }))
    rules.value = await GetParameter<string[] | null>({ ParameterID: SETTINGS.RULES }) ?? []
  }

  return {
    types, names, hasTaxes, rules,
    async read() {
      [types.value, names.value] = await Promise.all([
        choicesOf('款项类型'), choicesOf('款项名称'), orTell(readRules(), '获取参数设置失败', undefined),
      ])
    },
  }
}

/** An application for a payment, from its draft to its submission, and once more when it has come back. */
export function usePaymentForm() {
  const { OutputPaymentID: ID } = useQuery({ OutputPaymentID: 'text' })
  const settings = usePaymentSettings()
  const { types, names, hasTaxes } = settings
  const taxCategories = ref<TaxCategory[]>([])
  const cards = ref<BankCard[]>([])
  const attached = shallowReactive<Attached>({ isPiling: null, pilings: [], changes: [], deductions: [], storedDeductions: [] })
  const answer = useAnswer()

  async function readTaxes(BusinessTableID: string) {
    taxCategories.value = []
    const categories = await orTell(TaxDetailList({ BusinessTableID }), '获取税目明细失败', [])
    if (form.values.record.IncContractID === BusinessTableID) taxCategories.value = categories
  }

  async function stored(): Promise<Partial<Values>> {
    const model = await GetOutputPaymentModel(ID)
    const record = { ...model.OutputPaymentModel, DeclareTime: dayOf(model.OutputPaymentModel.DeclareTime) }
    const deductions = model.DeductionRegisterList ?? []
    Object.assign(attached, {
      pilings: model.OutputPaymentPilingApplyList ?? [], changes: model.OutputPaymentContactList ?? [], deductions,
      storedDeductions: [...deductions],
    })
    form.values.record = record
    if (record.IncContractID) void readTaxes(record.IncContractID)
    const categories = await attachmentCategories(ITEM_NAME)
    return {
      ...loadedDocument(await WorkFlowGetCommonInfos(ID), record.Status ?? 0, categories), taxLines: model.TaxDetailList ?? [], record,
    }
  }

  const isDraft = (): boolean => form.values.wanted === DOCUMENT_STATUS.DRAFT
  const form: DocumentForm<OutputPayment> = useDocumentForm<OutputPayment>({
    record: { ...emptyPayment(), Declarant: signedInUser()?.UserName ?? '' },
    startFailure: '获取数据异常',
    async start() {
      const reading = settings.read()
      const loaded = ID ? await stored() : { nodes: [initiator()], groups: groupFiles(await attachmentCategories(ITEM_NAME), []) }
      await reading
      return loaded
    },
    checks: checksOf(() => hasTaxes.value),
    beside: () => [attached.pilings, attached.deductions],
    send: async (values, post) => post(ID ? 'OutputPaymentUpdate' : 'OutputPaymentCreate', await paymentBody(values, attached)),
    done: () => answer(undefined),
    texts: {
      get sent() { return isDraft() ? '保存成功' : '提交成功' },
      get failed() { return isDraft() ? '保存失败' : '提交失败' },
    },
  })
  const { values } = form
  const taxes = useTaxLines(values, () => values.record.ApplyAmount, () => taxCategories.value)

  /** All that the server offers are taken, until the user picks others. */
  async function readDeductions() {
    const { IncContractID, PaymentID } = values.record
    if (!IncContractID || !PaymentID) return
    const isCurrent = () => values.record.IncContractID === IncContractID && values.record.PaymentID === PaymentID
    const wish = { IncContractID, PaymentID, OutputPaymentID: ID || null }
    const offered = await orTell(DeductionRegisterGetList(wish), '获取扣款列表失败', null)
    if (offered && isCurrent()) attached.deductions = offered
  }

  const lacksContract = () => {
    if (!values.record.IncContractID) shell.toast('请先选择对应合同')
    return !values.record.IncContractID
  }

  return {
    id: ID, form, ...settings, taxes, attached,
    approvers: useApprovers(values, {
      unit: () => ({ ProjectID: projectOf().ProID ?? '', OrgID: values.record.PartyBOrgID }),
      events: { confirmer: '_o_a_s_w_n_p_', copied: '_o_a_c_c_p_' },
    }),
    async chooseContract() {
      const contract = await choose<IncContract>('selectContractList', {}, '_o_a_s_c_')
      if (!contract) return
      // What was deducted from another contract has no place here.
      if (contract.IncContractID !== values.record.IncContractID) attached.deductions = []
      attached.isPiling = Boolean(contract.IsPiling)
      Object.assign(values.record, contractFields(contract))
      cards.value = []
      void readDeductions()
      void ZavivivuvuGetBrankList(contract.PartyBID).then((found) => {
        if (values.record.PartyBOrgID === contract.PartyBID) cards.value = found
      }, () => undefined)
      if (!hasTaxes.value) return
      taxes.removeAll()
      await readTaxes(contract.IncContractID)
    },
    async chooseType() {
      const type = await NativeUI.showList(types.value, 'ParameterExtName')
      if (type) Object.assign(values.record, { PaymentTypeID: type.ParameterExtValue, PaymentTypeName: type.ParameterExtName })
    },
    async chooseName() {
      const name = await NativeUI.showList(names.value, 'ParameterExtName')
      if (!name) return
      Object.assign(values.record, { PaymentID: name.ParameterExtValue, PaymentName: name.ParameterExtName })
      await readDeductions()
    },
    async chooseCard() {
      if (!cards.value.length) return shell.toast('未获取到银行卡号列表')
      const card = await NativeUI.showList(
        cards.value.map((each) => ({ ...each, text: `${each.BankNumber} ${each.BankName}` })), 'text')
      if (!card) return
      const { BankNumber, BankName, AccountName } = card
      Object.assign(values.record, { BankNumber, BankName, AccountName })
    },
    async choosePilings() {
      const { IncContractID } = values.record
      if (lacksContract()) return
      NativeUtil.session('_o_a_p_r_s_', attached.pilings)
      const chosen = await choose<PilingDeclaration[]>(
        'selectPileRecordList', { IncContractID, session: '_o_a_p_r_s_' }, '_o_a_s_p_r_')
      if (chosen) attached.pilings = chosen
    },
    async changeDeductions() {
      if (lacksContract()) return
      if (!values.record.PaymentID) return shell.toast('请先选择扣款名称')
      const keys = { session: '_o_a_s_d_s_k_', call: '_o_a_s_d_k_' }
      const chosen = await chooseDeductions(values.record, attached.deductions, keys)
      if (chosen) attached.deductions = chosen
    },
  }
}
