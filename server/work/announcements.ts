import type { Announcement } from '../../src/services/workbench'
import { defineTable } from '../store/table'

export interface ProjectAnnouncement extends Announcement {
  ProjectID: string
}

/** Somebody has read an announcement. */
export interface ReadMark {
  /** Both keys, so that a second reading leaves no second mark. */
  ReadMarkID: string
  AnnouncementID: string
  AccountID: string
}

export const announcements = defineTable<ProjectAnnouncement>('announcement', 'AnnouncementID', {
  project: 'ProjectID',
})
export const readMarks = defineTable<ReadMark>('announcementReadMark', 'ReadMarkID', { person: 'AccountID' })
