import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Store } from '../../store/store'
import type { TableDefinition } from '../../store/table'
import type { ModuleCode } from '../tasks'

/** A document under approval, as far as the approval itself needs it. */
export interface DocumentRow {
  Status: number
  ProID: string
  CreaterID: string
  /** When its author has changed it last. */
  UpdateTime?: string
}

/**
 * A kind of document that goes from person to person until it is approved. Each stands in a module of its own in the
 * folder "server/documents", as its default export, and is found by itself.
 */
export interface DocumentKind<Row extends DocumentRow = DocumentRow> {
  /** By this number lists and messages tell documents apart. */
  type: number
  module: ModuleCode
  table: TableDefinition<Row>
  /** In lists of approvals. */
  nameOf: (row: Row) => string
  /**
   * Once the last person on the route has agreed: the status that follows, and from each status of the owner's office
   * the next. The last one without a successor ends the approval.
   */
  afterSite: number
  office: Readonly<Record<number, number>>
  /** When it has been sent back to whoever started it. */
  returned: number
  /** Beside the approved document: what follows from it. */
  approved?: (store: Store, row: Row) => void
}

export const documentKind = <Row extends DocumentRow>(kind: DocumentKind<Row>) => kind as unknown as DocumentKind

const folder = join(import.meta.dirname, '../../documents')
const kinds = new Map<number, DocumentKind>()

/** The modules of the kinds know the approval themselves, so they can only be loaded after it. */
export async function loadKinds(): Promise<void> {
  for (const file of readdirSync(folder).filter((name) => /^\w+\.ts$/.test(name))) {
    const { default: kind } = (await import(/* @vite-ignore */ pathToFileURL(join(folder, file)).href)) as {
      default: DocumentKind
    }
    kinds.set(kind.type, kind)
  }
}

export function kindOf(type: number): DocumentKind {
  const kind = kinds.get(type)
  if (!kind) throw new Error(`No kind of document has the type ${type}`)
  return kind
}
