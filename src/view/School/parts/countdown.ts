import { onScopeDispose, ref } from 'vue'

const SECOND = 1000

/** Minutes and seconds, such as "133:25". */
export const minutesAndSecondsText = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')

/**
 * Counts down the seconds of an exam. Of two clocks, the one that has advanced more counts: `performance.now()` may
 * stand still while the phone sleeps, and the user can set back the date. At 0, `ended` is called every second until
 * `stop` is called.
 */
export function useExamCountdown(ended: () => void) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    left.value = 0
  }
  onScopeDispose(stop)

  function start(seconds: number) {
    stop()
    left.value = seconds
    const [date, running] = [Date.now(), performance.now()]
    timer = setInterval(() => {
      const passed = Math.max(Date.now() - date, performance.now() - running) / SECOND
      left.value = Math.max(0, Math.round(seconds - passed))
      if (!left.value) ended()
    }, SECOND)
  }

  return { left, start, stop }
}
