import { formatDate } from '@/utils'
import type { DisplayedPhoto } from './album'

const COLUMNS = 4

/** A row of the album: the heading of a day, or up to four photos of that day. */
export interface PhotoAlbumRow {
  id: string | number
  day?: string
  photos: readonly DisplayedPhoto[]
}

function* linesOfDay(day: string, photos: readonly DisplayedPhoto[]): Iterable<PhotoAlbumRow> {
  yield { id: day, day, photos: [] }
  for (let start = 0; start < photos.length; start += COLUMNS) {
    yield { id: photos[start]!.CreateTime, photos: photos.slice(start, start + COLUMNS) }
  }
}

/** Arranges photos in rows under the days on which they were taken, in local time. Keeps their order. */
export function groupPhotosByDay(photos: readonly DisplayedPhoto[]): PhotoAlbumRow[] {
  const days = new Map<string, DisplayedPhoto[]>()
  for (const photo of photos) {
    const day = formatDate(new Date(photo.CreateTime), 'yyyy-MM-dd')
    const known = days.get(day)
    if (known) known.push(photo)
    else days.set(day, [photo])
  }
  return [...days].flatMap(([day, ofDay]) => [...linesOfDay(day, ofDay)])
}
