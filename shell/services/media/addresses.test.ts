/*
 * Checks that phone paths and the addresses shown for them convert both ways, while web, data and
 * empty addresses pass through unchanged.
 */
import { expect, it } from 'vitest'
import { phoneFileAddress, phoneFilePath } from './addresses'

it.each([
  ['_doc/photos/a.jpg', '/_doc/photos/a.jpg'],
  ['_downloads/thumbnails/a.jpg', '/_downloads/thumbnails/a.jpg'],
  ['https://server.test/_doc/a.jpg', 'https://server.test/_doc/a.jpg'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['', ''],
])('%s is shown at the address "%s", from which its path can be read', (path, address) => {
  expect(phoneFileAddress(path)).toBe(address)
  expect(phoneFilePath(address)).toBe(path)
})

it('an address read back from an element names the same file', () => {
  expect(phoneFilePath('https://phone.test/_doc/a.jpg', 'https://phone.test')).toBe('_doc/a.jpg')
  // `/assets/` isn't a phone folder, so the whole address comes back, with its origin.
  expect(phoneFilePath('https://phone.test/assets/a.jpg', 'https://phone.test')).toBe('https://phone.test/assets/a.jpg')
})
