import { NativeUI, type WaitingHandle } from './ui'

/** In ms. What is quicker needs no layer, which would only flicker. */
const PATIENCE = 400

interface Wait {
  cover(): void
  uncover(): Promise<void>
}
const waits = new Set<Wait>()

/** Covers the page while the task runs; the task may tell how far it is. */
export async function whileWaiting<T>(
  task: (tell: (progress: string) => void) => Promise<T>,
  text = '',
  putAway?: () => void,
): Promise<T> {
  let layer: WaitingHandle | undefined
  let timer: ReturnType<typeof setTimeout>
  const wait: Wait = {
    cover() {
      timer = setTimeout(() => {
        const opened = (layer = NativeUI.showWaiting(text))
        if (!putAway) return
        opened.onClose(() => {
          if (layer !== opened) return
          // No later question brings the layer back.
          waits.delete(wait)
          putAway()
        })
      }, PATIENCE)
    },
    async uncover() {
      clearTimeout(timer)
      const opened = layer
      layer = undefined
      await opened?.close()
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

/**
 * The same for what leads on to a page, a list or a question: null as soon as its user has put the layer away. On a slow line
 * that would come up over whatever he does next, and take a dialog down in which he types.
 */
export const whileWanted = <T>(task: () => Promise<T>, text = ''): Promise<T | null> =>
  new Promise((resolve, reject) => {
    whileWaiting(task, text, () => resolve(null)).then(resolve, reject)
  })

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
