import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Store } from '../../store/store'
import type { TableDefinition } from '../../store/table'
import type { ModuleCode } from '../tasks'

/** The fields of a document that its approval uses. */
export interface DocumentRow {
  Status: number
  ProID: string
  CreaterID: string
  /** When the author last changed the document. */
  UpdateTime?: string
}

/**
 * A kind of document that needs approval. Each module in `server/documents` exports one as its default, which is loaded
 * automatically.
 */
export interface DocumentKind<Row extends DocumentRow = DocumentRow> {
  /** The number that stands for this kind in lists and messages. */
  type: number
  module: ModuleCode
  table: TableDefinition<Row>
  /** The document's name in lists of approvals and in messages. */
  nameOf: (row: Row) => string
  /** The status after the last person on the route has approved. */
  statusAfterSite: number
  /** Leads from each status of the owner's office to the next. A status without an entry ends the approval. */
  nextOfficeStatus: Readonly<Record<number, number>>
  /** The status of a document that was sent back to its author. */
  returnedStatus: number
  /** Called when the whole approval has ended, to create what follows from the document, such as orders. */
  onApproved?: (store: Store, row: Row) => void
}

export const defineDocumentKind = <Row extends DocumentRow>(kind: DocumentKind<Row>) => kind as unknown as DocumentKind

const folder = join(import.meta.dirname, '../../documents')
const kinds = new Map<number, DocumentKind>()

/**
 * Loads all modules of `server/documents`. They import this module themselves, so it can't import them when it is
 * loaded.
 */
export async function loadDocumentKinds(): Promise<void> {
  for (const file of readdirSync(folder).filter((name) => /^\w+\.ts$/.test(name))) {
    const { default: kind } = (await import(/* @vite-ignore */ pathToFileURL(join(folder, file)).href)) as {
      default: DocumentKind
    }
    kinds.set(kind.type, kind)
  }
}

export function findDocumentKind(type: number): DocumentKind {
  const kind = kinds.get(type)
  if (!kind) throw new Error(`No kind of document has the type ${type}`)
  return kind
}
