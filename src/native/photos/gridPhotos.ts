import { shell } from '@shell'
import type { PhotoRecord } from '@/native/photos/records'

/** A picture of a grid: one of the phone, or one of the server, which has an address alone. */
export interface GridPhoto extends Partial<PhotoRecord> {
  /** What the tile shows, before `thumb`. */
  thumbnail?: string
  /** The whole picture as one address: the first of `original`, `path` and `target`. */
  original?: string
  path?: string
  width?: number
  height?: number
  size?: number
  /** Taken in the grid. */
  camera?: boolean
  label?: string
  /** A picture of the server that may be drawn on. */
  isOnlineEdit?: boolean
  /** In grids that hold videos, too. */
  category?: 'camera' | 'album' | 'video'
}

/** What the picture page shows: one address, or the photo with the layer that lies over it. */
export function shownLayers({ original, path, target, source, foreground }: GridPhoto): string | string[] {
  return (
    original ||
    path ||
    target ||
    ([source, foreground].filter((layer) => layer !== undefined && layer !== '') as string[])
  )
}

/** The addresses that a tile tries, since a thumbnail may have been cleared away. */
export function tileSources(photo: GridPhoto): string[] {
  const sources = [photo.thumbnail, photo.thumb, photo.source, shownLayers(photo)].flat()
  return [...new Set(sources.filter(Boolean) as string[])]
}

export const isOnPhone = ({ source, target }: GridPhoto) => shell.media.pathOf(source || target || '').startsWith('_')

/** A type of photos that the server asks for, with those that were taken for it. */
export interface PhotoGroup {
  ParameterExtID: string
  ParameterExtName: string
  /** What the photos have to show. */
  ParameterExtValue?: string | null
  IsMust?: boolean | null
  imgs: GridPhoto[]
}
