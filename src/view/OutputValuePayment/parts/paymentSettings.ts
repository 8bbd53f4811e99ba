import { ref } from 'vue'
import { shell } from '@shell'
import { isOn } from '@/components/approval'
import { COST_DICTIONARIES, GetParameterSettingsExt, type ParameterSettingExt } from '@/services/costDocuments'
import { GetParameter, ruleTexts, SETTINGS } from '@/services/workflow'

/** The form works without what has failed, and the user knows it. */
async function orTell<Result>(work: Promise<Result>, message: string, instead: Result): Promise<Result> {
  try {
    return await work
  } catch {
    shell.toast(message)
    return instead
  }
}

const choicesOf = (ItemName: string) => orTell(
  GetParameterSettingsExt({ ParameterID: COST_DICTIONARIES, ItemName }), `获取${ItemName}失败`, [] as ParameterSettingExt[])

/** What the form offers and asks for, as the server's settings say. */
export function usePaymentSettings() {
  const types = ref<ParameterSettingExt[]>([])
  const names = ref<ParameterSettingExt[]>([])
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])

  async function readRules() {
    hasTaxes.value = isOn(await GetParameter({ ParameterID: SETTINGS.TAX_LINES }))
    rules.value = await ruleTexts()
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

export type PaymentSettings = ReturnType<typeof usePaymentSettings>
