/** Lines of text in the lower right corner of a picture. */
export interface Stamp {
  lines: string[]
  color: string
  family: string
  /** Font size, as a fraction of the picture's width. */
  size: number
  /** Distance from the right edge, as a fraction of the width, and from the lower edge, as a fraction of the height. */
  margin: number
}

export interface PictureVersion {
  /** Path of the file to write. ".png" and ".webp" files can be transparent; all others are JPEG pictures. */
  path: string
  /** In px. A narrower picture keeps its size. */
  width?: number
  /** From 1 to 100. */
  quality?: number
  stamp?: Stamp
  /** Draws only the stamp, on a transparent ground. */
  stampOnly?: boolean
  /** Draws only what differs from the first layer, on a transparent ground. */
  changesOnly?: boolean
  /**
   * In degrees, clockwise; replaces the orientation that the picture itself names. All versions are turned like the
   * first.
   */
  rotate?: number
}

export interface StoredPicture {
  path: string
  width: number
  height: number
  /** In bytes. */
  size: number
}

export interface TakenPicture {
  file: Blob
  /** When the picture was taken, in ms since 1970. */
  time: number
}

/** Camera, gallery and pictures. */
export interface Media {
  /** Returns null when the user cancels, as do `choosePictures` and `recordVideo`. */
  takePicture(): Promise<TakenPicture | null>
  choosePictures(multiple: boolean): Promise<File[] | null>
  recordVideo(): Promise<File | null>
  /** In seconds; null when the browser can't read it from the file. */
  videoDuration(video: Blob): Promise<number | null>
  /**
   * Draws the layers over each other, upright, and writes the result in each version. The first layer gives the size. A
   * layer is a picture, or the path of a phone file.
   */
  composePictures(layers: readonly (string | Blob)[], versions: readonly PictureVersion[]): Promise<StoredPicture[]>
  /** The address under which a page can show a file of the phone; web addresses stay as they are. */
  phoneFileAddress(path: string): string
  /** The path of the phone file that an address shows; other addresses are returned unchanged. */
  phoneFilePath(address: string): string
}
