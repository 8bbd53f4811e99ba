import { showToast } from '../../host/toast'
import { describeDevice } from '../device'
import { askForTap } from './tap'

/**
 * In ms. If the camera closes so soon, it has never been open: the user has forbidden the browser to use it. Browsers
 * don't report this in any other way.
 */
const REFUSED_WITHIN = 1000

export interface PickerOptions {
  accept: 'image/*' | 'video/*'
  /** Opens the camera in place of the gallery. */
  capture?: boolean
  multiple?: boolean
}

/**
 * Opens the system's camera or gallery; returns null when the user cancels. The input belongs to the phone's own page:
 * a web view that closes meanwhile would lose the picture.
 */
export async function pickFiles({ accept, capture, multiple = false }: PickerOptions): Promise<File[] | null> {
  // Without a recent tap, the browser ignores the call and reports no error.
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
    // Safari ignores `click` when the tap was more than a second ago, and reports no error.
    if (describeDevice().os.name === 'iOS') input.showPicker()
    else input.click()
  })
}
