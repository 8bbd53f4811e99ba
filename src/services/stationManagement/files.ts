import type { ConstructionEntry, StationFile } from './records'

const isFile = (file: StationFile | null) => typeof file?.FileUrl === 'string' && file.FileUrl !== ''

/** Reads the list of files from the JSON text `Attachment`. Returns an empty list if the text can't be parsed. */
export function parseAttachedStationFiles({ Attachment }: Pick<ConstructionEntry, 'Attachment'>): StationFile[] {
  try {
    const files: unknown = JSON.parse(Attachment || '[]')
    return Array.isArray(files) ? (files as StationFile[]).filter(isFile) : []
  } catch {
    return []
  }
}
