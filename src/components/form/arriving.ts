import { whileWaiting } from '../waiting'

/** What somebody has chosen on this page, files for one, until it is part of what he fills in. */
const arriving = new Set<Promise<unknown>>()

export async function noteArriving<Answer>(task: Promise<Answer>): Promise<Answer> {
  arriving.add(task)
  return task.finally(() => arriving.delete(task))
}

/** Whoever fills in the rest meanwhile means it to go with the record. Null where nothing is on its way. */
export const untilArrived = (): Promise<unknown> | null =>
  arriving.size ? whileWaiting(() => Promise.allSettled(arriving)) : null
