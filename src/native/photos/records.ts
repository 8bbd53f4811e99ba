/** When a camera photo was taken, and by whom. Its stamp shows both, even if it is drawn later. */
export interface PhotoOrigin {
  time: number
  name: string
}

/** A photo on the phone. All paths are relative: "_doc/1.jpg". */
export interface PhotoRecord {
  source: string
  /** Path of the layer that is drawn over `source` wherever the photo is shown or sent. */
  foreground?: string
  thumb?: string
  /** Identifies a photo of the app's album. */
  CreateTime?: number
  IsHold?: boolean
  taken?: PhotoOrigin
  target?: string
}

export interface CompressedPicture {
  target: string
  width: number
  height: number
  size: number
  original: string
}

export interface CapturedPicture extends CompressedPicture {
  taken: PhotoOrigin
}

export interface AlbumPicture extends CompressedPicture {
  source: string
  thumb: string
}

export interface CompressOptions {
  /** In px. */
  width?: number
  /** From 1 to 100. */
  quality?: number
  /** In degrees, clockwise; without it the picture stands upright. */
  rotate?: number
}

export const PICTURE_SETTINGS = { width: 1280, quality: 80 }
export const THUMBNAIL_SETTINGS = { width: 100, quality: 80 }
