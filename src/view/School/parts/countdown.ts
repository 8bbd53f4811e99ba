import { onScopeDispose, ref } from 'vue'

const SECOND = 1000

/** "133:25" */
export const clockText = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')

/**
 * Counts down to a moment. A sleeping phone stops the one clock, a user who sets it back the other: neither gains time.
 * `ended` is called every second from then on, until somebody stops it.
 */
export function useCountdown(ended: () => void) {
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
