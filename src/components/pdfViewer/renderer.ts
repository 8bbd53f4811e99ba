import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

GlobalWorkerOptions.workerSrc = workerAddress

/** Tables of Chinese characters, fonts that a document needn't bring along, and decoders of scanned pages. */
const files = import.meta.glob<string>(
  [
    '/node_modules/pdfjs-dist/cmaps/*.bcmap',
    '/node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '/node_modules/pdfjs-dist/wasm/*.wasm',
  ],
  { query: '?url&no-inline', import: 'default', eager: true },
)

const addresses = new Map(Object.entries(files).map(([path, address]) => [path.split('/').at(-1), address]))

/** They belong to the package, so that a document opens without a network too. */
class PackageFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const answer = await fetch(addresses.get(filename) ?? '')
    if (!answer.ok) throw new Error(`No ${filename} in the package`)
    return new Uint8Array(await answer.arrayBuffer())
  }
}

/** The pages that somebody looks at come before the rest of the file, where its server gives out pieces. */
export const openDocument = (url: string) =>
  getDocument({ url, BinaryDataFactory: PackageFiles, disableStream: true, rangeChunkSize: 32 * 1024 })

export type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist'
