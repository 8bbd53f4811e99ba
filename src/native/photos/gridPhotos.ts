import { shell } from '@shell'
import type { PhotoRecord } from '@/native/photos/records'

/**
 * A picture in a photo grid. The fields hold paths for a picture on the phone, and web addresses for a picture on the
 * server.
 */
export interface GridPhoto extends Partial<PhotoRecord> {
  /** The picture that the tile shows; `thumb` is used where it is missing. */
  thumbnail?: string
  /** Address of the full picture; `path` or `target` is used where it is missing. */
  original?: string
  path?: string
  width?: number
  height?: number
  size?: number
  /** True for a photo that was taken with the camera from this grid. */
  camera?: boolean
  label?: string
  /** True for a picture on the server that the user may draw on. */
  isOnlineEdit?: boolean
  /** Set only in grids that also hold videos. */
  category?: 'camera' | 'album' | 'video'
}

/** What the picture page shows: one address, or the photo and the layer that is drawn over it. */
export function fullPictureLayers({ original, path, target, source, foreground }: GridPhoto): string | string[] {
  return (
    original ||
    path ||
    target ||
    ([source, foreground].filter((layer) => layer !== undefined && layer !== '') as string[])
  )
}

/** The addresses that a tile tries in turn, since a thumbnail may have been deleted. */
export function photoTileAddresses(photo: GridPhoto): string[] {
  const sources = [photo.thumbnail, photo.thumb, photo.source, fullPictureLayers(photo)].flat()
  return [...new Set(sources.filter(Boolean) as string[])]
}

export const isPhotoOnPhone = ({ source, target }: GridPhoto) =>
  shell.media.phoneFilePath(source || target || '').startsWith('_')

/** A type of photo that the server asks for, with the photos taken for it. */
export interface RequestedPhotoGroup {
  ParameterExtID: string
  ParameterExtName: string
  /** Tells the user what the photos must show. */
  ParameterExtValue?: string | null
  IsMust?: boolean | null
  imgs: GridPhoto[]
}
