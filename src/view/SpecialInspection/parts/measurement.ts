import { computed, reactive, watch } from 'vue'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { type AnsweredMeasurement, scoreMeasurement } from '@/services/specialInspection'
import { measureTipText } from './classes'

/** The message for a saved measurement. Asks the user to add details on a PC if the server has no record of them. */
export const measurementSavedText = (done: string, answer: AnsweredMeasurement | null) =>
  answer?.InspectionBatchMeasureDetailModel?.IsRecord ? done : `${done}，${measureTipText}`

/** The input fields for the measurement of one item, and the score calculated from them. */
export function useItemMeasurement(fullScore: () => number | undefined) {
  const entries = reactive({ countNumber: '', burstNumber: '', measureImgList: [] as GridPhoto[] })

  /** Limits the bad points to the measured ones. Don't call it while the count is typed: "2" may become "20". */
  function cap() {
    const { countNumber, burstNumber } = entries
    if (countNumber && Number(burstNumber) > Number(countNumber)) entries.burstNumber = countNumber
  }
  watch(() => entries.burstNumber, cap)

  return {
    entries,
    cap,
    result: computed(() => scoreMeasurement(entries.countNumber, entries.burstNumber, fullScore())),
    /** Returns the message about a missing entry, or an empty text. */
    mistake() {
      if (!Number(entries.countNumber)) return '请出入计算数'
      return entries.burstNumber === '' ? '请出入爆点数' : ''
    },
  }
}
