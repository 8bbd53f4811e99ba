import type { ConstructionEntry, StationFile } from './records'

/** What the server has of an entry's files. A text that is no list names none, and keeps back no other entry. */
export function attachedFiles({ Attachment }: Pick<ConstructionEntry, 'Attachment'>): StationFile[] {
  try {
    const files: unknown = JSON.parse(Attachment || '[]')
    return Array.isArray(files) ? files as StationFile[] : []
  } catch {
    return []
  }
}
