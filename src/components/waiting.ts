import { NativeUI, type WaitingHandle } from '@/native/ui'

/** In ms. What is quicker needs no layer, which would only flicker. */
const PATIENCE = 400

/** Covers the page while the task runs; the task may tell how far it is. */
export async function whileWaiting<T>(task: (tell: (progress: string) => void) => Promise<T>, text = ''): Promise<T> {
  let layer: WaitingHandle | undefined
  const timer = setTimeout(() => { layer = NativeUI.showWaiting(text) }, PATIENCE)
  try {
    return await task((progress) => {
      text = progress
      layer?.setText(progress)
    })
  } finally {
    clearTimeout(timer)
    await layer?.close()
  }
}

/** Gloves tap twice before anything covers the page: until the first tap has its answer, another one gets null. */
export function forOneTap() {
  let isAwaited = false
  return async <T>(act: () => Promise<T>): Promise<T | null> => {
    if (isAwaited) return null
    isAwaited = true
    return act().finally(() => { isAwaited = false })
  }
}
