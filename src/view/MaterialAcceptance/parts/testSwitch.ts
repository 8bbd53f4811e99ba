import { ref, watch } from 'vue'
import { logFailure } from '@/app/failureLog'
import { reloadIfRefused } from '@/components/failure'
import { newSaveTime } from '@/components/form'
import { getMaterialAcceptanceDetail, MaterialAcceptanceUpdateInspection } from '@/services/materialAcceptance'
import type { ShownMaterial } from './materialRecord'

/** Whether a laboratory test is required. The server turns that round: one tap at a time, and none of them twice. */
export function useTestSwitch(record: () => ShownMaterial, changed: () => void) {
  const busy = ref(false)
  let saveLocalTime = newSaveTime()
  // With the record as it is now begins another choice.
  watch(record, () => {
    saveLocalTime = newSaveTime()
    busy.value = false
  })

  async function turn() {
    const { model } = record()
    if (busy.value) return
    busy.value = true
    record().isOutdated = true
    const { MaterialAcceptanceID: id } = model
    model.IsInspection = !model.IsInspection
    try {
      const { MaterialAcceptanceModel: now } = await getMaterialAcceptanceDetail(id)
      // A colleague may have wanted the same, whose choice would be undone.
      if (Boolean(now.IsInspection) !== Boolean(model.IsInspection)) {
        await MaterialAcceptanceUpdateInspection(id, { saveLocalTime }).catch(reloadIfRefused(changed))
      }
      changed()
    } catch (error) {
      model.IsInspection = !model.IsInspection
      busy.value = false
      logFailure(error)
    }
  }

  return { busy, turn }
}
