import { nextTick, onMounted, ref } from 'vue'
import { waitForPaint } from '@/utils/nextPaint'

/**
 * Returns a ref that becomes true after the component's first paint. Parts that are invisible at first can wait for it.
 */
export function useAfterFirstPaint() {
  const isDrawn = ref(false)
  onMounted(async () => {
    await waitForPaint()
    isDrawn.value = true
  })
  return isDrawn
}

/**
 * The state of a sheet that isn't drawn with the page, so that the page appears sooner. `show` draws the closed sheet
 * before it opens it: otherwise the sheet wouldn't slide in or get the focus.
 */
export function useLazySheet() {
  const isDrawn = useAfterFirstPaint()
  const open = ref(false)

  async function show() {
    isDrawn.value = true
    await nextTick()
    open.value = true
  }

  return { isDrawn, open, show }
}
