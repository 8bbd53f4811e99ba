import { onScopeDispose, ref } from 'vue'

const SECOND = 1000
/** In ms. Clocks that are further apart were stopped by a sleeping phone, or set. */
const APART = 5000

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
  let begun = [0, 0] as [date: number, running: number]
  const passed = () => [Date.now() - begun[0], performance.now() - begun[1]] as const

  function stop() {
    clearInterval(timer)
    left.value = 0
  }
  onScopeDispose(stop)

  function start(seconds: number) {
    stop()
    left.value = seconds
    begun = [Date.now(), performance.now()]
    timer = setInterval(() => {
      left.value = Math.max(0, Math.round(seconds - Math.max(...passed()) / SECOND))
      if (!left.value) ended()
    }, SECOND)
  }

  /** The phone has slept, or its date was set forward: it can't tell which. */
  function isDoubtful() {
    const [byDate, running] = passed()
    return byDate - running > APART
  }

  return { left, start, stop, isDoubtful }
}
