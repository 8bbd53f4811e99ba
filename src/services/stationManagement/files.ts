import type { ConstructionEntry, StationFile } from './records'

const isFile = (file: StationFile | null) => typeof file?.FileUrl === 'string' && file.FileUrl !== ''

/** The files of an entry on the server. Returns none if the text can't be read. */
export function attachedFiles({ Attachment }: Pick<ConstructionEntry, 'Attachment'>): StationFile[] {
  try {
    const files: unknown = JSON.parse(Attachment || '[]')
    return Array.isArray(files) ? (files as StationFile[]).filter(isFile) : []
  } catch {
    return []
  }
}
