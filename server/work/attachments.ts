import type { FileItem } from '../../src/services/attachments'
import { defineTable } from '../store/table'

export interface StoredFileItem extends FileItem {
  ID: string
  BusinessTableID: string
}

export const fileItems = defineTable<StoredFileItem>('fileItem', 'ID', (row, viewer) => viewer.knows(row.CreaterID))
