import { type ShallowRef, watch } from 'vue'
import type { FormCheck } from '@/utils/mistakes'

const MARK = 'data-missing'

/**
 * Returns the `cell` to mark and the `place` to scroll to. The element of a field may lie inside a cell or around it.
 */
function findField(root: Element, field: string) {
  const found = root.querySelector(`[data-field="${field}"]`)
  const around = found?.closest('.van-cell')
  const cell = around ?? found?.querySelector('.van-cell')
  return { cell, place: around ? found : cell }
}

/** Marks the field that the failed check names, and scrolls to it. */
export function useMistakeMark<Values>(
  root: Readonly<ShallowRef<HTMLElement | null>>,
  mistake: () => FormCheck<Values> | undefined,
) {
  watch(
    mistake,
    (check) => {
      root.value?.querySelector(`[${MARK}]`)?.removeAttribute(MARK)
      if (!check?.[2] || !root.value) return
      const { cell, place } = findField(root.value, check[2])
      cell?.setAttribute(MARK, '')
      place?.scrollIntoView({ block: 'center', behavior: 'smooth' })
    },
    { flush: 'post' },
  )
}
