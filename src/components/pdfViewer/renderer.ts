import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerAddress from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

GlobalWorkerOptions.workerSrc = workerAddress

/**
 * Files that `pdfjs-dist` loads when a document needs them: tables of Chinese characters, standard fonts, and decoders
 * for scanned pages.
 */
const files = import.meta.glob<string>(
  [
    '/node_modules/pdfjs-dist/cmaps/*.bcmap',
    '/node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '/node_modules/pdfjs-dist/wasm/*.wasm',
  ],
  { query: '?url&no-inline', import: 'default', eager: true },
)

const addresses = new Map(Object.entries(files).map(([path, address]) => [path.split('/').at(-1), address]))

/** Loads the fonts and tables from the application's own files, so that documents also open without a network. */
class PackageFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const answer = await fetch(addresses.get(filename) ?? '')
    if (!answer.ok) throw new Error(`No ${filename} in the package`)
    return new Uint8Array(await answer.arrayBuffer())
  }
}

/** Opens a PDF document. If its server can send parts of a file, the visible pages are downloaded first. */
export const openPdfDocument = (url: string) =>
  getDocument({ url, BinaryDataFactory: PackageFiles, disableStream: true, rangeChunkSize: 32 * 1024 })

export type { PDFDocumentProxy, PDFPageProxy, RenderTask } from 'pdfjs-dist'
