import { onScopeDispose } from 'vue'
import { NativeUI } from '@/native/ui'

/** Covers the page until so many charts are drawn; whoever can't wait taps the cover away. Call the answer after each drawing. */
export function useFirstDrawings(expected: number): () => void {
  const layer = NativeUI.showWaiting()
  let drawn = 0
  onScopeDispose(() => void layer.close())
  return () => {
    if (++drawn === expected) void layer.close()
  }
}
