import { formatDate } from '@/utils'
import type { DisplayEntry } from './album'

const COLUMNS = 4

/** A row of the album: the heading of a day, or up to four photos of that day. */
export interface AlbumLine {
  id: string | number
  day?: string
  photos: readonly DisplayEntry[]
}

function* linesOfDay(day: string, photos: readonly DisplayEntry[]): Iterable<AlbumLine> {
  yield { id: day, day, photos: [] }
  for (let start = 0; start < photos.length; start += COLUMNS) {
    yield { id: photos[start]!.CreateTime, photos: photos.slice(start, start + COLUMNS) }
  }
}

/** Arranges photos in rows under the days on which they were taken, in local time. Keeps their order. */
export function albumLines(photos: readonly DisplayEntry[]): AlbumLine[] {
  const days = new Map<string, DisplayEntry[]>()
  for (const photo of photos) {
    const day = formatDate(new Date(photo.CreateTime), 'yyyy-MM-dd')
    const known = days.get(day)
    if (known) known.push(photo)
    else days.set(day, [photo])
  }
  return [...days].flatMap(([day, ofDay]) => [...linesOfDay(day, ofDay)])
}
