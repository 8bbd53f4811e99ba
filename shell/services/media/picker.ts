import { askForTap } from './tap'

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
  return new Promise((resolve) => {
    const answer = () => {
      input.remove()
      resolve(input.files?.length ? [...input.files] : null)
    }
    input.addEventListener('change', answer)
    input.addEventListener('cancel', answer)
    input.click()
  })
}
