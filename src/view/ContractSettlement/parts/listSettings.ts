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

/** What the list of settlements has to know first. */
export function useListSettings() {
  const types = ref<ParameterSettingExt[]>()
  const turn = turnLimit(jsonParameter)

  return {
    types,
    async limit() {
      const limit = await turn()
      types.value ??= await settlementTypes()
      return limit
    },
  }
}
