import { ref } from 'vue'
import { shell } from '@shell'
import { isOn } from '@/components/approval'
import { useCostEntries } from '@/components/costEntries'
import { GetParameter, ruleTexts, SETTINGS } from '@/services/workflow'

/** What the form offers and asks for, as the server's settings say. It works without what has failed, and the user knows it. */
export function usePaymentSettings() {
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])

  return {
    chooseType: useCostEntries('款项类型'),
    chooseName: useCostEntries('款项名称'),
    hasTaxes,
    rules,
    async read() {
      try {
        hasTaxes.value = isOn(await GetParameter({ ParameterID: SETTINGS.TAX_LINES }))
        rules.value = await ruleTexts()
      } catch {
        shell.toast('获取参数设置失败')
      }
    },
  }
}

export type PaymentSettings = ReturnType<typeof usePaymentSettings>
