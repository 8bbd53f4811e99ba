import type { ConstructionEntry, StationFile } from './records'

const isFile = (file: StationFile | null) => typeof file?.FileUrl === 'string' && file.FileUrl !== ''

/** What the server has of an entry's files. A text that names none keeps back no other entry. */
export function attachedFiles({ Attachment }: Pick<ConstructionEntry, 'Attachment'>): StationFile[] {
  try {
    const files: unknown = JSON.parse(Attachment || '[]')
    return Array.isArray(files) ? (files as StationFile[]).filter(isFile) : []
  } catch {
    return []
  }
}
