import { writeFileSync } from 'node:fs'
import type { Page } from 'playwright-core'

/** EXIF orientation of a photo that stands upright after a quarter turn to the right. */
export const EXIF_TURNED_RIGHT = 6

/** The EXIF segment of a JPEG file, with the orientation alone. */
function orientationSegment(orientation: number): Buffer {
  const segment = Buffer.alloc(36)
  segment.writeUInt16BE(0xffe1, 0)
  segment.writeUInt16BE(segment.length - 2, 2)
  segment.write('Exif\0\0MM', 4, 'latin1')
  segment.writeUInt16BE(42, 12)
  segment.writeUInt32BE(8, 14)
  segment.writeUInt16BE(1, 18)
  segment.writeUInt16BE(0x0112, 20)
  segment.writeUInt16BE(3, 22)
  segment.writeUInt32BE(1, 24)
  segment.writeUInt16BE(orientation, 28)
  return segment
}

/** Writes a photo with as much detail as a camera's. The stored picture has a green field in its upper left corner. */
export async function writePhoto(
  page: Page,
  path: string,
  { width = 4000, height = 3000, orientation = 1 } = {},
): Promise<string> {
  const data = await page.evaluate(
    async ([wide, high]) => {
      const canvas = new OffscreenCanvas(wide!, high!)
      const context = canvas.getContext('2d')!
      for (let tile = 0; tile < 40_000; tile++) {
        context.fillStyle = `hsl(${tile % 40} 20% ${30 + ((tile * 7919) % 50)}%)`
        context.fillRect((tile * 104_729) % wide!, (tile * 15_485) % high!, 8 + (tile % 60), 5 + (tile % 40))
      }
      context.fillStyle = '#00ff00'
      context.fillRect(0, 0, wide! / 5, high! / 5)
      const bytes = new Uint8Array(
        await (await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 })).arrayBuffer(),
      )
      let text = ''
      for (let start = 0; start < bytes.length; start += 8192) {
        text += String.fromCharCode(...bytes.subarray(start, start + 8192))
      }
      return btoa(text)
    },
    [width, height],
  )
  const picture = Buffer.from(data, 'base64')
  writeFileSync(path, Buffer.concat([picture.subarray(0, 2), orientationSegment(orientation), picture.subarray(2)]))
  return path
}
