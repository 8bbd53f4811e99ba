import { type Ref, ref, watch } from 'vue'
import { formatDate, parseDeadline, timeDistance } from '@/utils'
import { useOnline } from './online'

const arrivals = ref(0)
const arrive = () => {
  arrivals.value++
}
addEventListener('focus', arrive)
document.addEventListener('visibilitychange', () => {
  if (!document.hidden) arrive()
})

/**
 * The current time for templates and computed values. They update when the page comes to the front again, which may be
 * on another day.
 */
export function reactiveNow(): Date {
  void arrivals.value
  return new Date()
}

/**
 * The time until a deadline, "3天4小时后逾期", or since it has passed, "已逾期2小时". Empty without a deadline. Follows
 * `reactiveNow`: a list may stay open for days.
 */
export function describeDeadline(deadline?: string | null): { isLate: boolean; text: string } {
  const [time, now] = [parseDeadline(deadline), reactiveNow()]
  if (Number.isNaN(time.getTime())) return { isLate: false, text: '' }
  const distance = timeDistance(time, now)
  return time < now ? { isLate: true, text: `已逾期${distance}` } : { isLate: false, text: `${distance}后逾期` }
}

const today = () => formatDate(reactiveNow(), 'yyyy-MM-dd')

/**
 * Calls `renew` when the user comes back to the page on another day. If `renew` returns false, calls it again at the
 * user's next return, or when the phone has a network again.
 */
export function onAnotherDay(renew: () => unknown) {
  let seen = today()
  watch([arrivals, useOnline()], async () => {
    const before = seen
    seen = today()
    if (seen !== before && (await renew()) === false) seen = before
  })
}

/**
 * Sets `day` to the new date when the user comes back to the page on another day. Leaves a day that he has chosen
 * himself. While `hasInput` returns true, `day` doesn't change: the input belongs to it.
 */
export function followToday(day: Ref<string>, hasInput = () => false) {
  let followed = today()
  watch([today, hasInput], ([date, isInUse]) => {
    if (isInUse) return
    if (day.value === followed) day.value = date
    followed = date
  })
}
