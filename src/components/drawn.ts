import { onMounted, ref } from 'vue'
import { nextPaint } from '@/utils/nextPaint'

/** Turns true once the page is in sight: what nobody sees at first needn't hold it up. */
export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(async () => {
    await nextPaint()
    isDrawn.value = true
  })
  return isDrawn
}
