import { ref } from 'vue'
import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { signedInUser } from '@/app/permissions'
import { choose } from '@/components/choose'
import { delaySubmitUntil } from '@/components/form/arriving'
import { REQUEST_URL } from '@/config/requestUrl'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { runUntilDismissed } from '@/native/waiting'
import { type BankCard, ZavivivuvuGetBrankList } from '@/services/bankCards'
import { CommonIncContractGetPageByOrgType, type IncContract, type PilingDeclaration } from '@/services/contracts'
import type { OutputPayment } from '@/services/outputPayments'
import { chooseDeductions, attachOfferedDeductions } from './deductions'
import type { PaymentSettings } from './paymentSettings'
import { paymentFieldsOfContract, isProgressPayment, type PaymentValues } from './paymentValues'

/** Loads the bank accounts of the contract's company, and lets the user choose one. */
function useBankCards(values: PaymentValues) {
  const cards = ref<BankCard[]>([])
  /** Id of the company whose accounts `cards` holds; null while none have loaded. */
  let loaded: string | null = null

  /** Loads the accounts of the contract's company. Shows no message after a failure: opening the list tries again. */
  async function read() {
    const firm = values.record.PartyBOrgID
    cards.value = []
    loaded = null
    const found = firm && (await ZavivivuvuGetBrankList(firm).catch(() => null))
    if (!found || values.record.PartyBOrgID !== firm) return
    cards.value = found
    loaded = firm
  }

  return {
    read,
    async choose() {
      const isLoaded = loaded === values.record.PartyBOrgID
      if (!isLoaded && !(await runUntilDismissed(() => read().then(() => true)))) return
      if (!cards.value.length) return shell.toast('未获取到银行卡号列表')
      const card = await NativeUI.showList(
        cards.value.map((each) => ({ ...each, text: `${each.BankNumber} ${each.BankName}` })),
        'text',
      )
      if (!card) return
      const { BankNumber, BankName, AccountName } = card
      Object.assign(values.record, { BankNumber, BankName, AccountName })
    },
  }
}

/** Loads the contract of a stored application, whose record lacks some of the contract's data. */
export async function findPaymentContract({ ProID, IncContractID, ContractName }: OutputPayment) {
  const { Items } = await CommonIncContractGetPageByOrgType(
    { ProjectID: ProID ?? '', contractName: ContractName },
    { PageNumber: 1, PageSize: 20 },
    Number(signedInUser()?.OrgModel.OrgType),
  )
  return Items.find((contract) => contract.IncContractID === IncContractID)
}

/**
 * Loads the contract's output values after a stored application has become a progress payment. Applications of other
 * types are sent without them.
 */
async function takeOutput({ record }: PaymentValues, isOtherType: boolean) {
  const { OutputPaymentID, IncContractID } = record
  if (!OutputPaymentID || !isProgressPayment(record) || !IncContractID) return
  // While an application has another type, the server keeps the output values of a former contract.
  if (isOtherType) Object.assign(record, { PreCumulativeOutputValue: null, NewCumulativeOutputValue: null })
  if ((record.PreCumulativeOutputValue ?? '') !== '') return
  const contract = await findPaymentContract(record)
  if (!contract || record.IncContractID !== IncContractID) return
  const { PreCumulativeOutputValue, NewCumulativeOutputValue } = paymentFieldsOfContract(contract)
  Object.assign(record, { PreCumulativeOutputValue, NewCumulativeOutputValue })
}

/** Opens the choosers of the form, and updates the fields that depend on a choice. */
export function createPaymentFormChoosers(
  values: PaymentValues,
  settings: PaymentSettings,
  renewTaxes: (contract: string, isOther: boolean) => Promise<void>,
) {
  const cards = useBankCards(values)
  const attached = () => values.record.attached
  /** Whether the form still needs the deductions that the server offers for the chosen contract and payment name. */
  let lacksDeductions = false
  let offered = Promise.resolve()

  /** The deductions for another contract or payment name don't apply to the chosen one. */
  function dropDeductions() {
    attached().deductions = []
    lacksDeductions = true
  }
  function takeOffered(failure?: string) {
    offered = attachOfferedDeductions(values, failure).then((isDone) => {
      if (isDone) lacksDeductions = false
    })
    return offered
  }

  /** Waits for the deductions for the latest choice, and loads them again after a failure. False if that fails, too. */
  async function completeDeductions(failure?: string): Promise<boolean> {
    await offered
    if (lacksDeductions) await takeOffered(failure)
    return !lacksDeductions
  }

  const lacksContract = () => {
    if (!values.record.IncContractID) shell.toast('请先选择对应合同')
    return !values.record.IncContractID
  }

  return {
    /**
     * Returns false if the deductions can't be loaded: the application must not be sent without them. True where the
     * installation has no deductions.
     */
    completeDeductions: async () =>
      !REQUEST_URL.DeductionRegisterGetList || completeDeductions('获取扣款列表失败，申请没有提交'),
    async chooseContract() {
      const contract = await choose<IncContract>(
        'selectContractList',
        { ProjectID: values.record.ProID ?? '' },
        '_o_a_s_c_',
      )
      if (!contract) return
      const { IncContractID } = contract
      const isOther = IncContractID !== values.record.IncContractID
      if (isOther) {
        dropDeductions()
        Object.assign(values.record, { BankNumber: '', BankName: '', AccountName: '' })
      }
      attached().isPiling = Boolean(contract.IsPiling)
      Object.assign(values.record, paymentFieldsOfContract(contract))
      await Promise.all([completeDeductions(), cards.read(), renewTaxes(IncContractID, isOther)])
    },
    async chooseType() {
      const type = await settings.chooseType()
      if (!type) return
      const isOther = type.ParameterExtValue !== values.record.PaymentTypeID
      Object.assign(values.record, { PaymentTypeID: type.ParameterExtValue, PaymentTypeName: type.ParameterExtName })
      await delaySubmitUntil(takeOutput(values, isOther)).catch(showAndLogFailure)
    },
    async chooseName() {
      const name = await settings.chooseName()
      if (!name) return
      if (name.ParameterExtValue !== values.record.PaymentID) dropDeductions()
      Object.assign(values.record, { PaymentID: name.ParameterExtValue, PaymentName: name.ParameterExtName })
      await completeDeductions()
    },
    chooseCard: cards.choose,
    async choosePilings() {
      if (lacksContract()) return
      const { IncContractID } = values.record
      NativeUtil.session('_o_a_p_r_s_', attached().pilings)
      const chosen = await choose<PilingDeclaration[]>(
        'selectPileRecordList',
        { IncContractID, session: '_o_a_p_r_s_' },
        '_o_a_s_p_r_',
      )
      if (chosen) attached().pilings = chosen
    },
    async changeDeductions() {
      if (lacksContract()) return
      if (!values.record.PaymentID) return shell.toast('请先选择扣款名称')
      // Otherwise the chooser would open without the deductions ticked.
      if (!(await runUntilDismissed(() => completeDeductions()))) return
      const keys = { session: '_o_a_s_d_s_k_', call: '_o_a_s_d_k_' }
      const chosen = await chooseDeductions(values.record, attached().deductions, keys)
      if (chosen) attached().deductions = chosen
    },
  }
}
