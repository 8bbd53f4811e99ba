import { shell } from '@shell'
import { runWithWaitingLayer } from '@/native/waiting'

/** Running tasks that will add input to the form, such as chosen files or dictated words. */
const arriving = new Set<Promise<unknown>>()

/**
 * Makes the form wait for `task` before it is sent. If the task fails meanwhile or returns false, the form isn't sent:
 * the caller must tell the user why.
 */
export async function delaySubmitUntil<Answer>(task: Promise<Answer>): Promise<Answer> {
  arriving.add(task)
  return task.finally(() => arriving.delete(task))
}

const hasCome = (outcome: PromiseSettledResult<unknown>) => outcome.status === 'fulfilled' && outcome.value !== false

/**
 * Waits for input that is still being added to the form. Returns false if some of it failed: the form must not be sent
 * without it. Returns null if there is nothing to wait for.
 */
export function waitForArrivingInput(): Promise<boolean> | null {
  if (!arriving.size) return null
  // Ends a dictation at once instead of waiting for a pause in the speech.
  shell.speech.stop()
  return runWithWaitingLayer(async () => (await Promise.allSettled(arriving)).every(hasCome))
}
