import { onScopeDispose, type ShallowRef, watch } from 'vue'
import type { Check } from '@/utils/mistakes'

const MARK = 'data-missing'

/** Its cell: some fields have more to them, and photos lie in one. */
function cellOf(root: Element, field: string): Element | null {
  const found = root.querySelector(`[data-field="${field}"]`)
  return found && (found.closest('.van-cell') ?? found.querySelector('.van-cell'))
}

/** Leads the eye to the field that keeps the form from being sent, and keeps the one that is typed in over the keyboard. */
export function useAttention<Values>(
  root: Readonly<ShallowRef<HTMLElement | null>>,
  mistake: () => Check<Values> | undefined,
) {
  watch(
    mistake,
    (check) => {
      root.value?.querySelector(`[${MARK}]`)?.removeAttribute(MARK)
      const cell = check?.[2] && root.value && cellOf(root.value, check[2])
      if (!cell) return
      cell.setAttribute(MARK, '')
      cell.scrollIntoView({ block: 'center', behavior: 'smooth' })
    },
    { flush: 'post' },
  )

  function keepInSight() {
    const typed = document.activeElement
    if (typed && root.value?.contains(typed)) typed.scrollIntoView({ block: 'nearest' })
  }
  window.addEventListener('resize', keepInSight)
  onScopeDispose(() => window.removeEventListener('resize', keepInSight))
}
