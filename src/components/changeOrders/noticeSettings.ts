import { ref } from 'vue'
import { shell } from '@shell'
import { readApproverRoles, type Approver, isSettingOn, type createFormSettingReader } from '@/components/approval'
import type { ChangeType } from '@/services/changeOrders'
import {
  GetParameter,
  readApprovalFormExplanationsOrNone,
  getListParameter,
  type ParameterChoice,
  APPROVAL_SETTING_IDS,
  type TaxCategory,
  TaxDetailList,
} from '@/services/workflow'
import { CHANGE_TYPE_SETTINGS } from './kinds'

const CATEGORIES = 'ac881599-bdc7-45e6-a915-7422f3949b79'
const STAGES = 'f43bc1b4-4467-435d-81ed-cbaddf1b1fca'

/** Reads the options and rules of the notice form from the server's settings. */
export function useChangeNoticeFormSettings(type: ChangeType) {
  const { roles: confirmers, hasOneContract } = CHANGE_TYPE_SETTINGS[type].notice
  const categories = ref<ParameterChoice[]>([])
  const stages = ref<ParameterChoice[]>([])
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])
  const roles = ref<Approver[]>([])
  const taxCategories = ref<TaxCategory[]>([])

  return {
    categories,
    stages,
    hasTaxes,
    rules,
    roles,
    taxCategories,
    async read(setting: ReturnType<typeof createFormSettingReader>) {
      const taxes = GetParameter({ ParameterID: APPROVAL_SETTING_IDS.TAX_LINES })
      ;[roles.value, categories.value, stages.value, rules.value, hasTaxes.value] = await Promise.all([
        confirmers ? setting(readApproverRoles(confirmers), []) : [],
        setting(getListParameter(CATEGORIES), []),
        setting(getListParameter(STAGES), []),
        setting(readApprovalFormExplanationsOrNone(), []),
        setting(taxes.then(isSettingOn), false),
      ])
    },
    /** Reads the tax categories of the newly chosen contracts. `isCurrent` tells whether they are still chosen. */
    async readTaxes(contracts: readonly string[], isCurrent: () => boolean) {
      const before = taxCategories.value
      // Until the new categories arrive, the user must not choose a category of the previous contracts.
      taxCategories.value = []
      if (!contracts.length) return
      try {
        const found = await TaxDetailList(
          hasOneContract ? { BusinessTableID: contracts[0]! } : { BusinessTableIDList: [...contracts] },
        )
        if (isCurrent()) taxCategories.value = found
      } catch {
        if (hasOneContract && isCurrent()) taxCategories.value = before
        shell.toast('获取税目明细失败')
      }
    },
  }
}

export type ChangeNoticeFormSettings = ReturnType<typeof useChangeNoticeFormSettings>
