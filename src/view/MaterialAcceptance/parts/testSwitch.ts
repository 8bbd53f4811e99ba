import { ref, watch } from 'vue'
import { logFailure } from '@/app/failureLog'
import { reloadIfRefused } from '@/components/failure'
import { newSaveLocalTime } from '@/components/form'
import { getMaterialAcceptanceDetail, MaterialAcceptanceUpdateInspection } from '@/services/materialAcceptance'
import type { ShownMaterialBatch } from './materialRecord'

/** The switch for a required laboratory test. A request toggles the server's value, whatever the switch shows. */
export function useLaboratoryTestSwitch(record: () => ShownMaterialBatch, changed: () => void) {
  const busy = ref(false)
  let saveLocalTime = newSaveLocalTime()
  // After a reload the next tap is a new request, not a repetition.
  watch(record, () => {
    saveLocalTime = newSaveLocalTime()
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
      // Sends nothing if the server already has the new value: toggling would undo it.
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
