import { ref } from 'vue'
import { shell } from '@shell'
import { type CloudCameraRecord, EngineeringYSVideoMonitorYSPtz, type PtzDirection } from '@/services/cameras'

/** In ms. A camera needs this long to stop moving. */
const REST = 2000

/** Turns a camera, one command at a time. Drops further commands until the camera has stopped. */
export function useCameraTurning(camera: () => CloudCameraRecord | undefined) {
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
