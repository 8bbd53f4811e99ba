import type { Phone } from '../../shell/host/phone'

/** The window of the phone's own page, which contains the web views. For functions that tests run there. */
export type PhoneWindow = Window & typeof globalThis & { phone: Phone }

/** The window of the phone's own page while it starts. Until then `phone` is the page's element with this id. */
export type StartingWindow = Window &
  typeof globalThis & {
    phone?: Partial<Phone>
    /** Toasts that the phone has shown and no test has waited for yet, with the time in ms. */
    toasts: { said: string; at: number }[]
  }
