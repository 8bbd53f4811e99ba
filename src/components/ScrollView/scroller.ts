import { inject, type InjectionKey, provide, type Ref } from 'vue'

const scrollerKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('scroller')

export const provideScroller = (element: Readonly<Ref<HTMLElement | null>>) => provide(scrollerKey, element)

/** The area that scrolls around a component; null where that is the page itself. */
export const useScroller = () => inject(scrollerKey, null)
