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
 * The current time for templates and computed values. They update when the page comes to the front again, which may be
 * on another day.
 */
export function reactiveNow(): Date {
  void arrivals.value
  return new Date()
}
