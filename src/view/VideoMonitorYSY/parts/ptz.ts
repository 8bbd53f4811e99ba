import { ref } from 'vue'
import { shell } from '@shell'
import { type CloudCameraRecord, EngineeringYSVideoMonitorYSPtz, type PtzDirection } from '@/services/cameras'

/** A camera needs so long to come to rest, in ms. */
const REST = 2000

/** Turns a camera, by one command at a time: what is wished for meanwhile is dropped, not kept for later. */
export function usePtz(camera: () => CloudCameraRecord | undefined) {
  const postOperationing = ref(false)

  async function turn(direction: PtzDirection) {
    const turned = camera()
    if (!turned || postOperationing.value) return
    postOperationing.value = true
    try {
      await EngineeringYSVideoMonitorYSPtz(turned, direction)
    } catch {
      shell.toast('操作失败')
    }
    setTimeout(() => {
      postOperationing.value = false
    }, REST)
  }

  return { postOperationing, turn }
}
