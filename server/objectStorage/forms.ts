import type { IncomingHttpHeaders } from 'node:http'

/** The fields and files of a form, as a browser sends them. */
export function readForm(headers: IncomingHttpHeaders, body: Buffer): Promise<FormData> {
  return new Response(new Uint8Array(body), { headers: { 'Content-Type': headers['content-type'] ?? '' } }).formData()
}
