import type { Stamp } from './types'

export interface Size {
  width: number
  height: number
}

/** The picture's proportion in the wanted width; nothing is made larger than it is. */
export function fitWidth({ width, height }: Size, wanted = width): Size {
  if (wanted >= width) return { width, height }
  return { width: wanted, height: Math.max(1, Math.floor((wanted * height) / width)) }
}

export interface StampLine {
  text: string
  x: number
  /** Of the baseline. */
  y: number
}

export function stampLines({ lines, size, margin }: Stamp, { width, height }: Size): StampLine[] {
  const fontSize = size * width
  return lines.map((text, index) => ({
    text,
    x: (1 - margin) * width,
    y: (1 - margin) * height - (lines.length - 1 - index) * fontSize,
  }))
}
