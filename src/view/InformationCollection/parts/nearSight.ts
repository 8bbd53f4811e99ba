import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** Ahead of a fast thumb, in px. */
const MARGIN = 1000

/** Whether the element is in sight, or soon will be; `height` is what it had when it last was. */
export function useNearSight(element: Readonly<Ref<HTMLElement | null>>, expectedHeight: number) {
  const near = ref(false)
  const height = ref(expectedHeight)
  const observer = new IntersectionObserver((entries) => {
    const { isIntersecting } = entries.at(-1)!
    if (near.value && !isIntersecting) height.value = element.value!.offsetHeight
    near.value = isIntersecting
  }, { root: document, rootMargin: `${MARGIN}px 0px` })
  onMounted(() => observer.observe(element.value!))
  onBeforeUnmount(() => observer.disconnect())
  return { near, height }
}
