import type { UploadedTaskFile } from '../../src/services/album'
import { defineTable } from '../store/table'

/** Photos that somebody at a desk has asked a phone for, by a code that the phone scans. */
export interface UploadTask {
  AUFTID: string
  AccountID: string
  Status: number
  FileCount: number
}

export interface StoredTaskFile extends UploadedTaskFile {
  AppUploadFileID: string
}

export const uploadTasks = defineTable<UploadTask>('appUploadTask', 'AUFTID')
export const taskFiles = defineTable<StoredTaskFile>('appUploadFile', 'AppUploadFileID')

export const TASK_ENDED = 4
