import type { Phone } from '../../shell/host/phone'

/** The phone's own page, for functions that run in it: `(window as PhoneWindow).phone`. */
export type PhoneWindow = Window & typeof globalThis & { phone: Phone }

/** The same while the phone starts: until it stands, its name means the element of that id. */
export type StartingWindow = Window &
  typeof globalThis & {
    phone?: Partial<Phone>
    /** What has been said on this screen, until a test has heard it. */
    toasts: { said: string; at: number }[]
  }
