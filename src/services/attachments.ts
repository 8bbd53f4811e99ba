import { serverAction, listAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { WorkFlowGetCommonInfos } from './workflow'

/** A file attached to a record, such as a document under approval. */
export interface FileItem {
  /** Absent until the server has stored the file. */
  ID?: string
  /** Id of the attachment group to which the file belongs. */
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
  /** 1: the file was removed. */
  IsDeleted?: number | boolean
}

/** Adds files to a document under approval, and removes those that are marked with `IsDeleted`. */
export const UpdateCommonInfo = serverAction<{ FlowID: string; FileItemList: FileItem[] }>('UpdateCommonInfo')

const filesOf = listAction<{ BusinessTableID: string; IsDeleted: 0; OrderBy: string }, FileItem>(
  'GetCommonFileItemList',
)

/** Loads the files of a document. Where the installation has no action for that, they come with the approval. */
export const GetCommonFileItemList = async (BusinessTableID: string): Promise<FileItem[]> =>
  REQUEST_URL.GetCommonFileItemList
    ? filesOf({ BusinessTableID, IsDeleted: 0, OrderBy: 'Number ASC' })
    : ((await WorkFlowGetCommonInfos(BusinessTableID)).FileItemList ?? [])
