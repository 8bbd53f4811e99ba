import { type Ref, ref, watch } from 'vue'
import { formatDate } from '@/utils'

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

const today = () => formatDate(reactiveNow(), 'yyyy-MM-dd')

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
