import { listOf } from '@/app/request/actions'
import { NO_ID } from '@/utils/noId'

/** 1: for everybody in the enterprise. 2: for its projects. */
export type DocumentScope = 1 | 2

/** Stands for every type of document. */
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
  /** The end of the file's name, with or without its dot. */
  FileType: string
  DocUrl: string
}

/** Of any type and name, until the user narrows it. */
export const documentsOf = (WayType: DocumentScope): DocumentFilter => ({
  WayType,
  DocTypeID: ALL_TYPES,
  IsDeleted: false,
  OrderBy: 'CreateTime ASC',
  DocName: null,
})

export const DocTypeList = listOf<DocumentFilter, DocumentType>('DocTypeList')

export const DocList = listOf<DocumentFilter, StoredDocument>('DocList')
