import type { Stamp } from './types'

export interface PictureSize {
  width: number
  height: number
}

/** The size of the picture when it is reduced to the target width. A narrower picture keeps its size. */
export function pictureSizeForWidth({ width, height }: PictureSize, targetWidth = width): PictureSize {
  if (targetWidth >= width) return { width, height }
  return { width: targetWidth, height: Math.max(1, Math.floor((targetWidth * height) / width)) }
}

export interface StampLine {
  text: string
  x: number
  /** Position of the text's baseline. */
  y: number
}

export function placeStampLines({ lines, size, margin }: Stamp, { width, height }: PictureSize): StampLine[] {
  const fontSize = size * width
  return lines.map((text, index) => ({
    text,
    x: (1 - margin) * width,
    y: (1 - margin) * height - (lines.length - 1 - index) * fontSize,
  }))
}
