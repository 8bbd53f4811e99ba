import { ref } from 'vue'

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
