import { listAction } from '@/app/request/actions'
import { NO_ID } from '@/utils/noId'

/** 1: documents for the whole enterprise. 2: documents for its projects. */
export type DocumentScope = 1 | 2

/** `DocTypeID` that matches documents of all types. */
const ALL_TYPES = NO_ID

export interface DocumentFilter {
  WayType: DocumentScope
  DocTypeID: string | null
  IsDeleted: false
  OrderBy: 'CreateTime ASC'
  DocName: string | null
}

export interface DocumentType {
  DocTypeID: string
  DocTypeName: string
  ParentDocTypeID: string
}

export interface StoredDocument {
  DocName: string
  /** The extension of the file, with or without its dot. */
  FileType: string
  DocUrl: string
}

/** Creates a filter that matches documents of any type and name. */
export const createDocumentFilter = (WayType: DocumentScope): DocumentFilter => ({
  WayType,
  DocTypeID: ALL_TYPES,
  IsDeleted: false,
  OrderBy: 'CreateTime ASC',
  DocName: null,
})

export const DocTypeList = listAction<DocumentFilter, DocumentType>('DocTypeList')

export const DocList = listAction<DocumentFilter, StoredDocument>('DocList')
