import { ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { orPhotosLost } from '@/components/failure'
import { SUBMITTING, UPLOADING, uploadPhotos } from '@/components/photoUpload'
import {
  type CheckItemNode, InspectionBatchRegistrationMeasureScore, measureRegistration, numbered,
} from '@/services/specialInspection'
import { type Act, hasNetwork } from './acting'
import type { Inspection } from './inspection'
import { arrivalText, useMeasurement } from './measurement'

/** The dialog in which an item is measured. What was entered stays with its item until it is sent or given up. */
export function useMeasuring({ currentClass, countScore, scoredClass, noteRefusal }: Inspection, act: Act) {
  const showModel = ref(false)
  const currentItem = shallowRef<CheckItemNode>()
  const { entries, result, mistake, cap } = useMeasurement(() => currentItem.value?.obj.Score)

  function clear() {
    currentItem.value = undefined
    Object.assign(entries, { countNumber: '', burstNumber: '', measureImgList: [] })
  }

  function open(node: CheckItemNode) {
    if (currentItem.value !== node) clear()
    currentItem.value = node
    entries.countNumber ||= String(node.obj.Points ?? '')
    showModel.value = true
  }

  async function send(tell: (progress: string) => void) {
    const [node, part, measurement] = [currentItem.value!, currentClass.value!, result.value]
    const files = entries.measureImgList.length ? await uploadPhotos(entries.measureImgList, tell) : []
    const addresses = files.map(({ Address }) => Address)
    tell(SUBMITTING)
    const PostContent = measureRegistration(scoredClass(), node, measurement, addresses)
    const answer = await InspectionBatchRegistrationMeasureScore({ PostContent })
    const { count: Total, burst: Burst, actualScore } = measurement
    node.obj.Points = Total
    Object.assign(node, { Total, Burst, Score: Number(actualScore), Imgs: numbered(addresses) })
    countScore(part)
    shell.toast(arrivalText('提交成功', answer))
    // Whoever is quick has opened the dialog for the next item by then.
    if (currentItem.value === node) clear()
  }

  async function confirm() {
    cap()
    if (mistake()) return shell.toast(mistake())
    if (!hasNetwork()) return
    const part = currentClass.value!
    await act(send, {
      text: UPLOADING, failure: orPhotosLost('提交失败'), failed: (error) => noteRefusal(error, part),
    })
  }

  return { showModel, currentItem, entries, result, cap, open, confirm, clear }
}

export type Measuring = ReturnType<typeof useMeasuring>
