import type { UploadedTaskFile } from '../../src/services/album'
import { accounts } from '../company/records'
import { storagePath } from '../objectStorage/credentials'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'

/** A request for photos that a user makes on a computer. A phone scans its code and sends them. */
export interface PhotoTask {
  /** Random, since a client needs only this ID to see the photos. */
  AUFTID: string
  /** Empty until a phone has opened the task. */
  AccountID: string
  Status: number
  FileCount: number
  /** When the phone last reported a status, in ms; until then, when the task was created. */
  seen: number
}

export interface StoredPhotoTaskFile extends UploadedTaskFile {
  AppUploadFileID: string
}

/** The state of a photo request, as the page on the computer shows it. */
export interface PhotoTaskAtDesk extends Pick<PhotoTask, 'AUFTID' | 'FileCount'> {
  phase: 'waiting' | 'choosing' | 'sending' | 'complete' | 'ended'
  UserName: string
  /** Addresses of the photos that have arrived. */
  photos: string[]
  /** Number of photos that could not be sent. */
  failed: number
  /** True if the phone has reported no status for 15 seconds. */
  isSilent: boolean
}

export const photoTasks = defineTable<PhotoTask>('appUploadTask', 'AUFTID', 'server')
export const photoTaskFiles = defineTable<StoredPhotoTaskFile>('appUploadFile', 'AppUploadFileID', 'server')

export const PHOTO_TASK_WAITING = 1
export const PHOTO_TASK_CHOOSING = 2
export const PHOTO_TASK_SENDING = 3
export const PHOTO_TASK_ENDED = 4

const phases: Record<number, PhotoTaskAtDesk['phase']> = {
  [PHOTO_TASK_WAITING]: 'waiting',
  [PHOTO_TASK_CHOOSING]: 'choosing',
  [PHOTO_TASK_SENDING]: 'sending',
  [PHOTO_TASK_ENDED]: 'ended',
}

const SILENCE = 15_000

export function createPhotoTaskProgress(
  store: Store,
  { AUFTID, AccountID, Status, FileCount, seen }: PhotoTask,
): PhotoTaskAtDesk {
  const files = store.table(photoTaskFiles).where({ AUFTID })
  const photos = files.filter((file) => file.Status === 1).map(({ FileUrl }) => storagePath + FileUrl)
  return {
    AUFTID,
    FileCount,
    photos,
    // After its last photo the phone reports nothing more, so the files are counted.
    phase: FileCount && files.length >= FileCount ? 'complete' : phases[Status]!,
    UserName: store.table(accounts).get(AccountID)?.UserName ?? '',
    failed: files.length - photos.length,
    isSilent: Date.now() - seen > SILENCE,
  }
}
