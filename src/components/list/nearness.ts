import { onBeforeUnmount, type Ref } from 'vue'

/** Called when an element comes near the part in sight or leaves it, with its height at that moment. */
export type NearListener = (isNear: boolean, height: number) => void

/** Well ahead of the fastest thumb. */
const MARGIN = '1200px 0px'

/** Watches many elements of one scrolling area; `scroller` is null where the page itself scrolls. */
export function useNearness(scroller: Readonly<Ref<HTMLElement | null>> | null) {
  const listeners = new Map<Element, NearListener>()
  let observer: IntersectionObserver | undefined
  const tell = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting, boundingClientRect } of entries) {
      listeners.get(target)?.(isIntersecting, boundingClientRect.height)
    }
  }
  onBeforeUnmount(() => observer?.disconnect())

  return {
    /** Answers a function that ends the watching. */
    follow(element: Element, listener: NearListener) {
      observer ??= new IntersectionObserver(tell, { root: scroller?.value ?? document, rootMargin: MARGIN })
      listeners.set(element, listener)
      observer.observe(element)
      return () => {
        listeners.delete(element)
        observer?.unobserve(element)
      }
    },
    bring: (element: Element) => listeners.get(element)?.(true, 0),
  }
}
