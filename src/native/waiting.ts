import { shell } from '@shell'
import { NativeUI, type WaitingHandle } from './ui'

/** In ms. The waiting layer appears only after this time: during a shorter task it would flicker. */
const PATIENCE = 400

interface Wait {
  cover(): void
  uncover(): Promise<void>
}
const waits = new Set<Wait>()

let isStartingQuietly = false

/**
 * Starts tasks that the user hasn't asked for, such as loading again after a break in the network. They show no waiting
 * layer: it would interrupt his typing. Works only for calls of `runWithWaitingLayer` before the first `await` in
 * `start`.
 */
export function startWithoutWaitingLayer(start: () => void) {
  isStartingQuietly = true
  try {
    start()
  } finally {
    isStartingQuietly = false
  }
}

/**
 * Shows a waiting layer over the page while the task runs. A page that another one covers shows none, except with
 * `putAway`, which is called when the user or a navigation closes the layer before the task ends. The task can show its
 * progress in the layer with `tell`.
 */
export async function runWithWaitingLayer<T>(
  task: (tell: (progress: string) => void) => Promise<T>,
  text = '',
  putAway?: () => void,
): Promise<T> {
  if (isStartingQuietly) return task(() => undefined)
  let layer: WaitingHandle | undefined
  let timer: ReturnType<typeof setTimeout>
  const wait: Wait = {
    cover() {
      timer = setTimeout(() => {
        // The layer would lie over the page in front, and take the input there. With `putAway` the user waits for the
        // task: he may have tapped a notification.
        if (!putAway && shell.views.current().covered) return
        const opened = (layer = NativeUI.showWaiting(text))
        if (!putAway) return
        opened.onClose(() => {
          if (layer !== opened) return
          // Keeps `askWithoutWaitingLayer` from showing the closed layer again.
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
 * Runs a task that leads to a page, a list or a question. Returns null as soon as the user closes the waiting layer: a
 * late result would cover what he does by then.
 */
export const runUntilDismissed = <T>(task: () => Promise<T>, text = ''): Promise<T | null> =>
  new Promise((resolve, reject) => {
    runWithWaitingLayer(task, text, () => resolve(null)).then(resolve, reject)
  })

/**
 * Asks the user something in the middle of a task. Hides the waiting layers meanwhile: they would cover the question.
 */
export async function askWithoutWaitingLayer<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  const covering = [...waits]
  await Promise.all(covering.map((wait) => wait.uncover()))
  try {
    return await ask()
  } finally {
    for (const wait of covering) if (waits.has(wait)) wait.cover()
  }
}

/**
 * Returns a function that runs one action at a time. While an action runs, further calls return null: gloves often tap
 * twice.
 */
export function createTapGuard() {
  let isAwaited = false
  return async <T>(act: () => Promise<T>): Promise<T | null> => {
    if (isAwaited) return null
    isAwaited = true
    return act().finally(() => {
      isAwaited = false
    })
  }
}
