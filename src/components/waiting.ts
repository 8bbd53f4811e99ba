import { NativeUI, type WaitingHandle } from '@/native/ui'

/** In ms. What is quicker needs no layer, which would only flicker. */
const PATIENCE = 400

interface Wait {
  cover(): void
  uncover(): Promise<void>
}
const waits = new Set<Wait>()

/** Covers the page while the task runs; the task may tell how far it is. */
export async function whileWaiting<T>(task: (tell: (progress: string) => void) => Promise<T>, text = ''): Promise<T> {
  let layer: WaitingHandle | undefined
  let timer: ReturnType<typeof setTimeout>
  const wait: Wait = {
    cover() {
      timer = setTimeout(() => {
        layer = NativeUI.showWaiting(text)
      }, PATIENCE)
    },
    async uncover() {
      clearTimeout(timer)
      await layer?.close()
      layer = undefined
    },
  }
  waits.add(wait)
  wait.cover()
  try {
    return await task((progress) => {
      text = progress
      layer?.setText(progress)
    })
  } finally {
    waits.delete(wait)
    await wait.uncover()
  }
}

/** A question in the middle of a task: whoever is to answer must see it, and no waiting layer over it. */
export async function askWhileWaiting<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const covering = [...waits]
  await Promise.all(covering.map((wait) => wait.uncover()))
  try {
    return await ask()
  } finally {
    for (const wait of covering) if (waits.has(wait)) wait.cover()
  }
}

/** Gloves tap twice before anything covers the page: until the first tap has its answer, another one gets null. */
export function forOneTap() {
  let isAwaited = false
  return async <T>(act: () => Promise<T>): Promise<T | null> => {
    if (isAwaited) return null
    isAwaited = true
    return act().finally(() => {
      isAwaited = false
    })
  }
}
