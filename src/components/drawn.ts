import { nextTick, onMounted, ref } from 'vue'
import { waitForPaint } from '@/utils/nextPaint'

/** Returns a ref that becomes true after the page's first paint. Parts that are invisible at first can wait for it. */
export function useAfterFirstPaint() {
  const isDrawn = ref(false)
  onMounted(async () => {
    await waitForPaint()
    isDrawn.value = true
  })
  return isDrawn
}

/**
 * The state of a sheet that is drawn only after the page. `show` makes sure that the closed sheet is drawn first:
 * otherwise it wouldn't slide in or get the focus.
 */
export function useSheet() {
  const isDrawn = useAfterFirstPaint()
  const open = ref(false)

  async function show() {
    isDrawn.value = true
    await nextTick()
    open.value = true
  }

  return { isDrawn, open, show }
}
