import type { IncomingHttpHeaders } from 'node:http'

/** Parses a form with fields and files, as a browser sends it. */
export function parseMultipartForm(headers: IncomingHttpHeaders, body: Buffer): Promise<FormData> {
  return new Response(new Uint8Array(body), { headers: { 'Content-Type': headers['content-type'] ?? '' } }).formData()
}
