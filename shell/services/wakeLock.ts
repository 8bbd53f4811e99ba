/**
 * Returns a function that keeps the screen from sleeping, or lets it sleep again. Browsers end the lock of a hidden
 * page, so it is requested again when the page is visible. They may refuse it, for example on a low battery.
 */
export function createScreenWakeLock(): (isLit: boolean) => void {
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
      // Some browsers have no `wakeLock`.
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
