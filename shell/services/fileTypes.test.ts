import { expect, it } from 'vitest'
import { isViewableFileType, detectFileType } from './fileTypes'

it.each([
  [
    'a page that claims to be a picture',
    ['<!doctype html><script>steal()</script>'],
    'image/jpeg',
    'application/octet-stream',
    false,
  ],
  ['a drawing that can hold a script', ['<svg onload="steal()"/>'], 'image/svg+xml', 'application/octet-stream', false],
  ['a photo', [new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], 'text/html', 'image/jpeg', true],
  ['a film', ['\0\0\0\x20ftypisom'], '', 'video/mp4', true],
  ['a document', ['%PDF-1.7'], '', 'application/pdf', true],
  ['an empty file', [], 'image/png', 'application/octet-stream', false],
])('%s is what its content says', async (_case, parts, claimed, type, shown) => {
  const found = await detectFileType(new Blob(parts, { type: claimed }))
  expect(found).toBe(type)
  expect(isViewableFileType(found)).toBe(shown)
})
