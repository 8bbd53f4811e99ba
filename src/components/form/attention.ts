import { onScopeDispose, type ShallowRef, watch } from 'vue'
import type { Check } from '@/utils/mistakes'

const MARK = 'data-missing'

/** Without what stands below the title: photos, and what is to be seen on them. */
function labelOf(field: Element): string {
  const title = field.querySelector('.van-cell__title, .van-field__label')
  const below = title?.querySelector('.van-cell__label')?.textContent.length ?? 0
  return title?.textContent.slice(0, title.textContent.length - below).trim() ?? ''
}

/** The field that the check names, or whose label its message holds; of several labels the longest. */
function fieldOf<Values>(root: Element, [, message, name]: Check<Values>): Element | undefined {
  const fields = [...root.querySelectorAll('.van-cell')].map((field) => ({ field, label: labelOf(field) }))
  return fields.filter(({ label }) => label && (name ? label === name : typeof message === 'string' && message.includes(label)))
    .sort((one, other) => other.label.length - one.label.length)[0]?.field
}

/** Leads the eye to the field that keeps the form from being sent, and keeps the one that is typed in over the keyboard. */
export function useAttention<Values>(
  root: Readonly<ShallowRef<HTMLElement | null>>, mistake: () => Check<Values> | undefined,
) {
  watch(mistake, (check) => {
    root.value?.querySelector(`[${MARK}]`)?.removeAttribute(MARK)
    const field = check && root.value && fieldOf(root.value, check)
    field?.setAttribute(MARK, '')
    field?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  }, { flush: 'post' })

  function keepInSight() {
    const typed = document.activeElement
    if (typed && root.value?.contains(typed)) typed.scrollIntoView({ block: 'nearest' })
  }
  window.addEventListener('resize', keepInSight)
  onScopeDispose(() => window.removeEventListener('resize', keepInSight))
}
