import type { Keeping } from '../types'

/**
 * Most browsers leave this note in place when they clear a site's databases and files. Safari takes whatever a script can
 * write, cookies, too.
 */
const NOTE = 'phone-unsent'

export interface KeepingHost extends Keeping {
  /** What was on a phone that now is empty; null when nobody had signed in. */
  earlier: { unsent: number } | null
}

const readNote = (): KeepingHost['earlier'] => {
  const text = localStorage.getItem(NOTE)
  return text === null ? null : { unsent: Number(text) || 0 }
}

/** Browsers clear a site that nobody has visited for long, or when the disk is nearly full, unless they have agreed not to. */
export async function openKeeping(): Promise<KeepingHost> {
  const earlier = readNote()
  let isAgreed = (await navigator.storage.persisted?.().catch(() => false)) ?? false
  let lastCount = -1

  async function ask() {
    if (!isAgreed) isAgreed = (await navigator.storage.persist?.().catch(() => false)) ?? false
  }

  if (earlier) void ask()
  return {
    earlier,
    mayClear: () => !isAgreed,
    note(unsent) {
      if (unsent === lastCount) return
      // After the sign-in, and when work begins to wait.
      if (lastCount < 0 ? !earlier : !lastCount) void ask()
      lastCount = unsent
      localStorage.setItem(NOTE, String(unsent))
    },
  }
}
