import type { Shell } from './types'

export type * from './types'

interface Phone {
  connect(view: Window): Shell
}

/** The phone, as the page in this web view uses it. Importing this module connects the page to the phone. */
export const shell: Shell = (window.parent as Window & { phone: Phone }).phone.connect(window)
