import { shell } from '@shell'
import { whileWaiting } from '@/native/waiting'

/** What somebody has chosen or said on this page, files for one, until it is part of what he fills in. */
const arriving = new Set<Promise<unknown>>()

/** The task fails or answers false where it didn't come, and its user has read so. */
export async function noteArriving<Answer>(task: Promise<Answer>): Promise<Answer> {
  arriving.add(task)
  return task.finally(() => arriving.delete(task))
}

const hasCome = (outcome: PromiseSettledResult<unknown>) => outcome.status === 'fulfilled' && outcome.value !== false

/**
 * Whoever fills in the rest meanwhile means it to go with the record, which stays where it doesn't come: then it answers
 * false. Null where nothing is on its way.
 */
export function untilArrived(): Promise<boolean> | null {
  if (!arriving.size) return null
  // Whoever goes on has said what he wanted to say: its words come without another pause.
  shell.speech.stop()
  return whileWaiting(async () => (await Promise.allSettled(arriving)).every(hasCome))
}
