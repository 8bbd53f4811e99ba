import type { SampleServer } from '../../server/start'
import type { TestPhone } from './site'

/** What a phone sends while a record goes up. "ObjectStorage/POST" is a file, "CheckProblem/BatchCreate" a record. */
export interface BreakingPoint {
  action: string
  /** Which of these requests is the first that fails; from there on all do. */
  at?: number
  /** The server has acted, and only its answer gets lost. */
  after?: boolean
}

/** Breaks the line at a chosen request. Answers what mends it. */
export function breakLine(server: SampleServer, { action, at = 1, after }: BreakingPoint): () => void {
  server.faults.add({ action, skip: at - 1, cut: true, after })
  return () => server.faults.clear()
}

/** Counts the files that reach the object storage from now on. */
export function countFiles(phone: TestPhone): () => number {
  let count = 0
  phone.context.on('requestfinished', (request) => {
    if (request.method() === 'POST' && request.headers()['content-type']?.startsWith('multipart/')) count++
  })
  return () => count
}
