import { action, listOf } from '@/app/request/actions'

/** A file attached to a record of a workflow. */
export interface FileItem {
  /** Once the server keeps it. */
  ID?: string
  /** The attachment group to which it belongs. */
  FileItemID: string
  FileItemName: string
  FileUrl: string
  FileName: string
  /** In bytes. */
  FileSize?: number
  CreaterID?: string
  CreaterName?: string
  CreateTime?: string
  Number?: number
  /** 1: removed. */
  IsDeleted?: number | boolean
}

/** Adds files to the record of a running approval; those marked as deleted are removed. */
export const UpdateCommonInfo = action<{ FlowID: string; FileItemList: FileItem[] }>('UpdateCommonInfo')

const filesOf = listOf<{ BusinessTableID: string; IsDeleted: 0; OrderBy: string }, FileItem>('GetCommonFileItemList')

export const GetCommonFileItemList = (BusinessTableID: string) =>
  filesOf({ BusinessTableID, IsDeleted: 0, OrderBy: 'Number ASC' })
