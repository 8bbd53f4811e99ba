/*
 * Stores which files belong to which document: `BusinessTableID` names the document, and
 * `CreaterID` decides who sees the row.
 */
import { randomUUID } from 'node:crypto'
import type { FileItem } from '../../src/services/attachments'
import { type SignedCall, timeWithSlashes } from '../action'
import { defineTable } from '../store/table'

export interface StoredFileItem extends FileItem {
  ID: string
  BusinessTableID: string
}

export const documentAttachments = defineTable<StoredFileItem>('fileItem', 'ID', (row, viewer) =>
  viewer.knows(row.CreaterID),
)

export function addAttachment({ store, asker }: SignedCall, BusinessTableID: string, item: FileItem): void {
  const { ID: CreaterID, UserName: CreaterName } = asker.account
  // The generated fields follow the spread, so an ID, author or time in `item` cannot replace
  // them.
  store.table(documentAttachments).put({
    ...item,
    ID: randomUUID(),
    BusinessTableID,
    CreaterID,
    CreaterName,
    CreateTime: timeWithSlashes(),
    IsDeleted: 0,
  })
}
