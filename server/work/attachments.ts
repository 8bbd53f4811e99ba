import type { FileItem } from '../../src/services/attachments'
import { defineTable } from '../store/table'

/** A running approval, and the record that it decides about. */
export interface Flow {
  FlowID: string
  BusinessTableID: string
}

export const flows = defineTable<Flow>('flow', 'FlowID')

export interface StoredFileItem extends FileItem {
  ID: string
  BusinessTableID: string
}

export const fileItems = defineTable<StoredFileItem>('fileItem', 'ID')
