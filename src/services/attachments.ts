import { post } from '@/app/request'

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
export const UpdateCommonInfo = (PostContent: { FlowID: string; FileItemList: FileItem[] }) =>
  post('UpdateCommonInfo', { PostContent })

export async function GetCommonFileItemList(BusinessTableID: string): Promise<FileItem[]> {
  const fields = { PostContent: { BusinessTableID, IsDeleted: 0, OrderBy: 'Number ASC' } }
  return (await post<FileItem[]>('GetCommonFileItemList', fields)).PostContent
}
