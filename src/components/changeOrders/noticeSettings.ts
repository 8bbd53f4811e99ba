import { ref } from 'vue'
import { shell } from '@shell'
import type { FormNode } from '@/components/approval'
import type { ChangeType } from '@/services/changeOrders'
import {
  GetParameter, type ParameterChoice, ParameterSettingsExtList, SETTINGS, type TaxCategory, TaxDetailList,
} from '@/services/workflow'

const CATEGORIES = 'ac881599-bdc7-45e6-a915-7422f3949b79'
const STAGES = 'f43bc1b4-4467-435d-81ed-cbaddf1b1fca'

/** Everything but these is a yes, also a setting that the server doesn't have. */
const NO = [false, 0, null, '']
export const isOn = (value: unknown) => !NO.includes(value as never)

/** The roles that people fill on the route, where the server's settings name them. */
export async function confirmerRoles(ItemName: string): Promise<FormNode[]> {
  const roles = await ParameterSettingsExtList({ ItemName, ParameterID: SETTINGS.ROLES, OrderBy: 'Number asc' }) ?? []
  return roles.map(({ ParameterExtID, ParameterExtName, Value }) =>
    ({ AccountID: '', AccountName: '', ParameterExtID, ParameterExtName, Value }))
}

/** What the form of a notice offers, as the server's settings say. */
export function useNoticeSettings(type: ChangeType) {
  const categories = ref<ParameterChoice[]>([])
  const stages = ref<ParameterChoice[]>([])
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])
  const roles = ref<FormNode[]>([])
  const taxCategories = ref<TaxCategory[]>([])

  return {
    categories, stages, hasTaxes, rules, roles, taxCategories,
    async read() {
      const taxes = GetParameter({ ParameterID: SETTINGS.TAX_LINES })
      ;[roles.value, categories.value, stages.value, rules.value, hasTaxes.value] = await Promise.all([
        type === 1 ? confirmerRoles('现场签证-联系单') : [], GetParameter<ParameterChoice[]>({ ParameterID: CATEGORIES }),
        GetParameter<ParameterChoice[]>({ ParameterID: STAGES }), GetParameter<string[]>({ ParameterID: SETTINGS.RULES }),
        taxes.then(isOn),
      ])
    },
    /** Of the contracts that were just chosen. */
    async readTaxes(contracts: readonly string[], isCurrent: () => boolean) {
      if (type === 2) taxCategories.value = []
      if (!contracts.length) return
      try {
        const found =
          await TaxDetailList(type === 1 ? { BusinessTableID: contracts[0]! } : { BusinessTableIDList: [...contracts] })
        if (isCurrent()) taxCategories.value = found
      } catch {
        shell.toast('获取税目明细失败')
      }
    },
  }
}

export type NoticeSettings = ReturnType<typeof useNoticeSettings>
