import { createCanvas } from '@napi-rs/canvas'
import { expect, it } from 'vitest'
import { readPictureSize } from './pictureSize'

const canvas = createCanvas(300, 20)
canvas.getContext('2d').fillRect(0, 0, 9, 9)
const bytes = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0))
const jpeg = canvas.encodeSync('jpeg')
const avif = canvas.encodeSync('avif')
/** The parts of a HEIC photo that tell its type and its size. */
const heic = (...names: string[]) =>
  bytes(
    `\0\0\0${String.fromCharCode(16 + 4 * names.length)}ftypheic\0\0\0\0${names.join('')}` +
      '\0\0\0\x14ispe\0\0\0\0\0\0\x01\x2c\0\0\0\x14',
  )
/** The longest note that a camera can store in a photo, full of bytes that look like the beginning of a frame. */
const note = bytes(`\xff\xe1\xff\xff${'\xff\xc0\0\x11'.repeat(16_383)}\0`)

it.each<[string, Uint8Array[], object | null]>([
  ['a photo', [jpeg], { width: 300, height: 20 }],
  [
    'a photo with the notes of a camera',
    [jpeg.subarray(0, 2), note, note, jpeg.subarray(2)],
    { width: 300, height: 20 },
  ],
  ['a PNG picture', [canvas.encodeSync('png')], { width: 300, height: 20 }],
  ['a WebP picture', [canvas.encodeSync('webp')], { width: 300, height: 20 }],
  ['a photo of a newer phone', [heic('mif1', 'heic')], { width: 300, height: 20 }],
  ['an AVIF picture, whose frames may be larger,', [avif], null],
  ['an AVIF picture that claims to be a HEIC photo', [heic('mif1', 'avif')], null],
  [
    'a GIF picture whose frame is larger than itself',
    [bytes('GIF89a\x01\0\x01\0\x80\0\0......!\xf9\x04....\0,\0\0\0\0\x20\x4e\x20\x4e\0')],
    { width: 20_000, height: 20_000 },
  ],
  ['a photo that ends too early', [jpeg.subarray(0, 20)], null],
  ['a page', [bytes('<html>')], null],
])('the size of %s is read, or null', async (_, parts, size) => {
  expect(await readPictureSize(new Blob(parts as BlobPart[]))).toEqual(size)
})
