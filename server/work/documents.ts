/*
 * Declares the tables of library document types and documents, both with the scope 'all' instead
 * of a project column. Their rows share the way and time of publication.
 */
import type { DocumentType, StoredDocument } from '../../src/services/documents'
import { defineTable } from '../store/table'

interface Published {
  /** 1: for the whole group. 2: for projects. */
  WayType: number
  CreateTime: string
}

export const libraryDocumentTypes = defineTable<DocumentType & Published>('documentType', 'DocTypeID', 'all')
interface PublishedDocument extends StoredDocument, Published {
  DocID: string
  DocTypeID: string
}

export const libraryDocuments = defineTable<PublishedDocument>('document', 'DocID', 'all')
