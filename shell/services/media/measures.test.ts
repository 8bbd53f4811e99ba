/*
 * Checks the arithmetic that places stamp lines and reduces pictures, without drawing anything.
 */
import { expect, it } from 'vitest'
import { pictureSizeForWidth, placeStampLines } from './measures'

const stamp = { lines: ['time', 'name'], color: 'red', family: 'Arial', size: 0.04, margin: 0.02 }
const rounded = (value: number) => Math.round(value * 10) / 10

// For 1280 × 960, the font size is 0.04 · 1280 = 51.2; the last baseline is 0.98 · 960 = 940.8,
// and the line above it 889.6. Heights are rounded down: 200 · 1280 / 960 gives 266.
it.each([
  { width: 1280, height: 960, x: 1254.4, time: 889.6, name: 940.8, thumbnail: 150 },
  { width: 960, height: 1280, x: 940.8, time: 1216, name: 1254.4, thumbnail: 266 },
  { width: 500, height: 500, x: 490, time: 470, name: 490, thumbnail: 200 },
])('a stamp and a thumbnail fit a picture of $width × $height', ({ x, time, name, thumbnail, ...size }) => {
  const lines = placeStampLines(stamp, size)
  expect(lines.map((line) => [rounded(line.x), rounded(line.y)])).toEqual([
    [x, time],
    [x, name],
  ])
  expect(pictureSizeForWidth(size, 200)).toEqual({ width: 200, height: thumbnail })
})

it('no picture is made larger, and the narrowest strip keeps a line', () => {
  expect(pictureSizeForWidth({ width: 640, height: 480 }, 1280)).toEqual({ width: 640, height: 480 })
  // 100 · 10 / 9000 rounds down to 0, which is raised to 1.
  expect(pictureSizeForWidth({ width: 9000, height: 10 }, 100)).toEqual({ width: 100, height: 1 })
})
