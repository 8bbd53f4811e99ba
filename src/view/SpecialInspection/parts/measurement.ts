import { computed, reactive, watch } from 'vue'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { type AnsweredMeasurement, measured } from '@/services/specialInspection'
import { measureTipText } from './classes'

/** What the user reads once a measurement has arrived, whatever the server says to it. */
export const arrivalText = (done: string, answer: AnsweredMeasurement | null) =>
  answer?.InspectionBatchMeasureDetailModel?.IsRecord ? done : `${done}，${measureTipText}`

/** What was measured on one item, as it is typed in. */
export function useMeasurement(fullScore: () => number | undefined) {
  const entries = reactive({ countNumber: '', burstNumber: '', measureImgList: [] as GridPhoto[] })

  /** No more points are bad than were measured. A count that is being typed takes none away. */
  function cap() {
    const { countNumber, burstNumber } = entries
    if (countNumber && Number(burstNumber) > Number(countNumber)) entries.burstNumber = countNumber
  }
  watch(() => entries.burstNumber, cap)

  return {
    entries,
    cap,
    result: computed(() => measured(entries.countNumber, entries.burstNumber, fullScore())),
    /** What is missing, if something is. */
    mistake() {
      if (!Number(entries.countNumber)) return '请出入计算数'
      return entries.burstNumber === '' ? '请出入爆点数' : ''
    },
  }
}
