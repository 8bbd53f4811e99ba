import type { StoragePersistence } from '../types'

/**
 * Key of a note in `localStorage`, which most browsers keep when they clear a site's databases and files. Safari clears
 * it, too.
 */
const NOTE = 'phone-unsent'

export interface StoragePersistenceHost extends StoragePersistence {
  /** The number of unsent records when they were last counted; null if no user has signed in yet. */
  noteOfLastRun: { unsent: number } | null
}

const readNote = (): StoragePersistenceHost['noteOfLastRun'] => {
  const text = localStorage.getItem(NOTE)
  return text === null ? null : { unsent: Number(text) || 0 }
}

/**
 * Asks the browser to keep the stored data, once a user has signed in. Until the browser agrees, it may delete the data
 * when the user hasn't opened the application for long, or when the disk is nearly full.
 */
export async function createStoragePersistenceHost(): Promise<StoragePersistenceHost> {
  const noteOfLastRun = readNote()
  let isAgreed = (await navigator.storage.persisted?.().catch(() => false)) ?? false
  let lastCount = -1

  async function ask() {
    if (!isAgreed) isAgreed = (await navigator.storage.persist?.().catch(() => false)) ?? false
  }

  if (noteOfLastRun) void ask()
  return {
    noteOfLastRun,
    mayBeCleared: () => !isAgreed,
    noteUnsentCount(unsent) {
      if (unsent === lastCount) return
      // Asks the browser for permanent storage at the first sign-in, and when the first unsent record appears.
      if (lastCount < 0 ? !noteOfLastRun : !lastCount) void ask()
      lastCount = unsent
      localStorage.setItem(NOTE, String(unsent))
    },
  }
}
