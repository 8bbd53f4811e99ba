import { onScopeDispose } from 'vue'
import { NativeUI } from '@/native/ui'

/**
 * Covers the page until `expected` charts are drawn, or the user taps the cover away. Call the returned function after
 * each drawing.
 */
export function coverUntilChartsDrawn(expected: number): () => void {
  const layer = NativeUI.showWaiting()
  let drawn = 0
  onScopeDispose(() => void layer.close())
  return () => {
    if (++drawn === expected) void layer.close()
  }
}
