import { nextTick, onMounted, ref } from 'vue'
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

/** A sheet that is drawn after the page. A hasty tap has it drawn closed first: only so does it slide in and get the focus. */
export function useSheet() {
  const isDrawn = useDrawn()
  const open = ref(false)

  async function show() {
    isDrawn.value = true
    await nextTick()
    open.value = true
  }

  return { isDrawn, open, show }
}
