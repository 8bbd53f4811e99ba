/**
 * Keeps the screen lit while somebody wants it so. The browser lets go whenever it is hidden, and may refuse, as when the
 * battery is low: the screen then sleeps as usual.
 */
export function screenKeeper(): (isLit: boolean) => void {
  let isWanted = false
  let lock: WakeLockSentinel | undefined
  let asking = false

  async function follow() {
    if (asking) return
    if (!isWanted) {
      void lock?.release()
      lock = undefined
    } else if (document.visibilityState === 'visible' && (!lock || lock.released)) {
      asking = true
      // An insecure address has no such service.
      lock = await (navigator as Partial<Navigator>).wakeLock?.request('screen').catch(() => undefined)
      asking = false
      if (!isWanted) void follow()
    }
  }

  document.addEventListener('visibilitychange', () => void follow())
  return (isLit) => {
    isWanted = isLit
    void follow()
  }
}
