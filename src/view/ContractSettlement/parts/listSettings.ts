import { ref } from 'vue'
import { readSettlementTypes } from '@/services/contractSettlements'
import type { ParameterSettingExt } from '@/services/dictionaries'
import { createApprovalTimeLimitReader, readOptionalParameter } from '@/services/workflow'

/** Throws if the setting is plain text instead of JSON: the server would refuse a request that contains it. */
async function jsonParameter(wish: { ParameterID: string }): Promise<unknown> {
  const value = await readOptionalParameter(wish)
  if (value && typeof value === 'string') throw new Error(`The setting ${wish.ParameterID} holds no JSON`)
  return value
}

/** The settings that must be loaded before the list of settlements. */
export function useSettlementListSettings() {
  const types = ref<ParameterSettingExt[]>()
  const readTimeLimit = createApprovalTimeLimitReader(jsonParameter)

  return {
    types,
    async limit() {
      const limit = await readTimeLimit()
      types.value ??= await readSettlementTypes()
      return limit
    },
  }
}
