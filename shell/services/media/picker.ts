import { showToast } from '../../host/toast'
import { describeDevice } from '../device'
import { askForTap } from './tap'

/**
 * In ms. Nobody has seen a camera and left it so soon. Where the user has once refused it to the browser for good, the
 * system says no more than that.
 */
const REFUSED_WITHIN = 1000

export interface PickerOptions {
  accept: 'image/*' | 'video/*'
  /** Opens the camera in place of the gallery. */
  capture?: boolean
  multiple?: boolean
}

/**
 * Opens the system's camera or gallery. The field belongs to the phone's own page: a web view that closes while the
 * camera is open would take the picture with it.
 */
export async function pickFiles({ accept, capture, multiple = false }: PickerOptions): Promise<File[] | null> {
  // Without a fresh tap the browser ignores the call without a word.
  const isTapFresh = navigator.userActivation?.isActive ?? true
  if (!isTapFresh && !(await askForTap(capture ? '打开相机' : '打开相册'))) return null
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept, multiple, hidden: true })
  if (capture) input.setAttribute('capture', 'environment')
  document.body.append(input)
  const openedAt = performance.now()
  return new Promise((resolve) => {
    const answer = () => {
      input.remove()
      if (capture && !input.files?.length && performance.now() - openedAt < REFUSED_WITHIN)
        showToast('相机没有打开，请在手机的系统设置中允许浏览器使用相机')
      resolve(input.files?.length ? [...input.files] : null)
    }
    input.addEventListener('change', answer)
    input.addEventListener('cancel', answer)
    // Apple's browser ignores a click without a word that doesn't follow the tap within a second.
    if (describeDevice().os.name === 'iOS') input.showPicker()
    else input.click()
  })
}
