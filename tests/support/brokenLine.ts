import type { SampleServer } from '../../server/start'
import type { TestPhone } from './site'

/** The request that fails. "ObjectStorage/POST" uploads a file, "CheckProblem/BatchCreate" sends problems. */
export interface FailingRequest {
  action: string
  /** Which request of this action fails first, counted from 1. All later ones fail, too. */
  at?: number
  /** The server carries out the request, and only its response is lost. */
  after?: boolean
}

/** Cuts the connection at each request of an action, from the chosen one on. Returns a function that ends this. */
export function breakNetwork(server: SampleServer, { action, at = 1, after }: FailingRequest): () => void {
  server.faults.add({ action, skip: at - 1, cut: true, after })
  return () => server.faults.clear()
}

/** Returns a function that says how many files the phone has uploaded since this call. */
export function countUploadedFiles(phone: TestPhone): () => number {
  let count = 0
  phone.context.on('requestfinished', (request) => {
    if (request.method() === 'POST' && request.headers()['content-type']?.startsWith('multipart/')) count++
  })
  return () => count
}
