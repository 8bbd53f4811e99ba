/** Lines of text in the lower right corner, the last one lowest. Measures are shares of the picture's own. */
export interface Stamp {
  lines: string[]
  color: string
  family: string
  /** Of the width. */
  size: number
  /** Of the width at the right, of the height below. */
  margin: number
}

export interface PictureVersion {
  /** Where it is written. A ".png" file keeps transparency, any other is a JPEG picture. */
  path: string
  /** In px; a picture that is narrower stays as it is. */
  width?: number
  /** From 1 to 100. */
  quality?: number
  stamp?: Stamp
  /** Leaves the pictures out, so that only the stamp stands on a transparent ground. */
  stampOnly?: boolean
  /** Keeps only what differs from the first layer, on a transparent ground. */
  changesOnly?: boolean
  /** In degrees, clockwise, in place of the turn that the picture itself asks for. One order turns all its versions alike. */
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
  /** When it was taken, in milliseconds. */
  time: number
}

/** The camera, the gallery and the pictures. Messages of errors are fit to be shown. */
export interface Media {
  /** Null when the user turned back, here and below. */
  takePicture(): Promise<TakenPicture | null>
  choosePictures(multiple: boolean): Promise<File[] | null>
  recordVideo(): Promise<File | null>
  /** In seconds; null when the file doesn't tell. */
  videoDuration(video: Blob): Promise<number | null>
  /**
   * Lays pictures over each other, upright, and writes the result in each of the versions. The first one gives the
   * size. Texts are paths of the phone.
   */
  draw(layers: readonly (string | Blob)[], versions: readonly PictureVersion[]): Promise<StoredPicture[]>
  /** The address under which a page can show a file of the phone; web addresses stay as they are. */
  addressOf(path: string): string
  /** The way back. */
  pathOf(address: string): string
}
