import { ref } from 'vue'
import { settlementTypes } from '@/services/contractSettlements'
import type { ParameterSettingExt } from '@/services/dictionaries'
import { neededParameter, turnLimit } from '@/services/workflow'

/** A text would go to the server as it is, which then refuses every list. */
async function jsonParameter<Value>(wish: { ParameterID: string }): Promise<Value> {
  const value = await neededParameter<Value>(wish)
  if (value && typeof value === 'string') throw new Error(`The setting ${wish.ParameterID} holds no JSON`)
  return value
}

/** What the list of settlements has to know first. When that fails, a list that is begun anew does without it. */
export function useListSettings() {
  const types = ref<ParameterSettingExt[]>()
  const turn = turnLimit(jsonParameter)
  let hasFailed = false

  return {
    types,
    async limit() {
      const limit = await turn()
      try {
        types.value ??= await settlementTypes()
      } catch (error) {
        if (hasFailed) return limit
        hasFailed = true
        throw error
      }
      return limit
    },
  }
}
