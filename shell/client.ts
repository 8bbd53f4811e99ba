import type { Shell } from './types'

export type * from './types'

interface Phone {
  connect(view: Window): Shell
}

/** The phone, as the page of this web view sees it. Import it before anything else runs. */
export const shell: Shell = (window.parent as Window & { phone: Phone }).phone.connect(window)
