import { ref } from 'vue'
import { shell } from '@shell'
import { isSettingOn } from '@/components/approval'
import { useCostEntryChooser } from '@/components/costEntries'
import { GetParameter, readApprovalFormExplanations, APPROVAL_SETTING_IDS } from '@/services/workflow'

/**
 * The server's settings for the payment form. If they can't be read, the user is told, and the form works without them.
 */
export function usePaymentSettings() {
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])

  return {
    chooseType: useCostEntryChooser('款项类型'),
    chooseName: useCostEntryChooser('款项名称'),
    hasTaxes,
    rules,
    async read() {
      try {
        hasTaxes.value = isSettingOn(await GetParameter({ ParameterID: APPROVAL_SETTING_IDS.TAX_LINES }))
        rules.value = await readApprovalFormExplanations()
      } catch {
        shell.toast('获取参数设置失败')
      }
    },
  }
}

export type PaymentSettings = ReturnType<typeof usePaymentSettings>
