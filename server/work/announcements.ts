import type { Announcement } from '../../src/services/workbench'
import { defineTable } from '../store/table'

export interface ProjectAnnouncement extends Announcement {
  ProjectID: string
}

/** Tells that a user has read an announcement. */
export interface ReadMark {
  /** Made of the two other IDs, so that reading an announcement twice leaves one mark. */
  ReadMarkID: string
  AnnouncementID: string
  AccountID: string
}

export const announcements = defineTable<ProjectAnnouncement>('announcement', 'AnnouncementID', {
  project: 'ProjectID',
})
export const announcementReadMarks = defineTable<ReadMark>('announcementReadMark', 'ReadMarkID', {
  person: 'AccountID',
})
