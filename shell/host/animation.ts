import type { Animation } from '../types'

const SLIDE = [{ transform: 'translateX(100%)' }, { transform: 'none' }]
const FADE = [{ opacity: 0 }, { opacity: 1 }]

const frames: Record<Exclude<Animation, 'none'>, Keyframe[]> = {
  'pop-in': SLIDE,
  'pop-out': [...SLIDE].reverse(),
  'fade-in': FADE,
  'fade-out': [...FADE].reverse(),
}

const opposites: Record<Animation, Animation> = {
  none: 'none',
  'pop-in': 'pop-out',
  'pop-out': 'pop-in',
  'fade-in': 'fade-out',
  'fade-out': 'fade-in',
}

export const oppositeAnimation = (animation: Animation) => opposites[animation]

export async function animateView(element: HTMLElement, animation: Animation): Promise<void> {
  if (animation === 'none' || matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const running = element.animate(frames[animation], {
    duration: animation.startsWith('pop') ? 220 : 150,
    easing: 'cubic-bezier(0.25, 0.8, 0.3, 1)',
    fill: animation.endsWith('out') ? 'forwards' : 'none',
  })
  await running.finished.catch(() => undefined)
}
