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
 * Now. Whatever shows or watches it follows when the page comes in front again, which may be on another day: pages stay
 * open over night.
 */
export function presentTime(): Date {
  void arrivals.value
  return new Date()
}

/** Today as "yyyy-MM-dd", and the next day on the next one, unless the user has chosen another. */
export function useToday(): Ref<string> {
  const today = () => formatDate(presentTime(), 'yyyy-MM-dd')
  const day = ref(today())
  watch(today, (now, before) => {
    if (day.value === before) day.value = now
  })
  return day
}
