import { ref } from 'vue'
import { shell } from '@shell'
import type { DocumentValues, TaxLineEditor } from '@/components/approval'
import { choose } from '@/components/choose'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { type ChangeNotice, type ChangeType, ZavivivuvuGetOrgByIncContractID } from '@/services/changeOrders'
import type { IncContract } from '@/services/contracts'
import type { ParameterChoice } from '@/services/workflow'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import type { ChangeNoticeFormSettings } from './noticeSettings'

const CHOSEN = 'changesContactSession'
const NAME_RULE = 1

/**
 * Reads the contract's firm, among whose people the approvers are chosen. Returns no fields if the request fails: the
 * notice then keeps the firm that it has.
 */
export async function readContractFirm(IncContractID: string): Promise<Partial<ChangeNotice>> {
  try {
    const [unit] = (await ZavivivuvuGetOrgByIncContractID([IncContractID])) ?? []
    return { PartyBID: unit?.PartyBID ?? '', PartyBName: unit?.PartyBName ?? '' }
  } catch {
    return {}
  }
}

const joined = (contracts: readonly IncContract[], field: keyof IncContract) =>
  contracts.map((contract) => contract[field] ?? '').join()

function contractChooser(
  type: ChangeType,
  record: () => ChangeNotice,
  settings: ChangeNoticeFormSettings,
  taxes: TaxLineEditor,
) {
  const { hasOneContract } = CHANGE_TYPE_SETTINGS[type].notice
  const chosen = ref<IncContract[]>([])

  async function ask(): Promise<IncContract[] | null> {
    const ProjectID = record().ProID ?? ''
    if (hasOneContract) {
      const contract = await choose<IncContract>('selectContractList', { ProjectID }, 's_c')
      return contract && [contract]
    }
    const checkerValue = joined(chosen.value, 'IncContractID')
    if (checkerValue) NativeUtil.session(CHOSEN, chosen.value)
    return choose<IncContract[]>(
      'selectContractList',
      { ProjectID, checkBox: true, session: CHOSEN, ...(checkerValue && { checkerValue }) },
      's_c',
    )
  }

  return async () => {
    const contracts = await ask()
    if (!contracts) return
    chosen.value = contracts
    const IncContractID = joined(contracts, 'IncContractID')
    if (IncContractID !== record().IncContractID) taxes.removeAll()
    Object.assign(record(), {
      IncContractID,
      ContractName: joined(contracts, 'ContractName'),
      PartyBID: joined(contracts, 'PartyBID'),
      PartyBName: joined(contracts, 'PartyBName'),
    })
    // Ignores the responses below if the user has chosen other contracts before they arrive.
    const isCurrent = () => record().IncContractID === IncContractID
    const reading = settings.readTaxes(
      contracts.map((contract) => contract.IncContractID),
      isCurrent,
    )
    if (hasOneContract) {
      const party = await readContractFirm(contracts[0]!.IncContractID)
      if (isCurrent()) Object.assign(record(), party)
    }
    await reading
  }
}

/** The choosers of the notice form: for contracts, category, reason, stage and majors. */
export function createChangeNoticeChoosers(
  type: ChangeType,
  values: DocumentValues<ChangeNotice>,
  settings: ChangeNoticeFormSettings,
  taxes: TaxLineEditor,
) {
  const { categories, stages, rules } = settings

  async function pick(items: readonly ParameterChoice[], id: keyof ChangeNotice, name: keyof ChangeNotice) {
    if (!items.length) return shell.toast('暂无数据')
    const item = await NativeUI.showList(items, 'name')
    if (item) Object.assign(values.record, { [id]: String(item.id), [name]: item.name })
    return item
  }
  const reasons = () =>
    categories.value.find(({ id }) => String(id) === String(values.record.ChangeCategoryID))?.children ?? []

  return {
    chooseContracts: contractChooser(type, () => values.record, settings, taxes),
    async chooseCategory() {
      const before = values.record.ChangeCategoryID
      const category = await pick(categories.value, 'ChangeCategoryID', 'ChangeCategoryName')
      if (!category || String(category.id) === String(before)) return
      Object.assign(values.record, { ChangeReasonsID: null, ChangeReasons: null })
    },
    chooseReason: () => pick(reasons(), 'ChangeReasonsID', 'ChangeReasons'),
    chooseStage: () => pick(stages.value, 'ProposedStageID', 'ProposedStage'),
    async chooseMajors() {
      const checkerValue = values.record.RelatedMajorsID ?? ''
      const majors = await choose<ParameterChoice[]>('selectRelatedMajors', { checkerValue }, 's_r_m')
      if (!majors) return
      Object.assign(values.record, {
        RelatedMajorsID: majors.map(({ id }) => id).join(),
        RelatedMajors: majors.map(({ name }) => name).join(),
      })
    },
    async explainName() {
      const text = rules.value[NAME_RULE]
      if (text) await NativeUI.showDialog('提示', text)
      else shell.toast('暂无变更名称规则')
    },
  }
}
