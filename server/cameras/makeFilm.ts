/**
 * This program generates the films of the cameras, which a browser encodes. Run it after each change of the scene: `npx
 * tsx server/cameras/makeFilm.ts`.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { createCanvas } from '@napi-rs/canvas'
import { chromium } from 'playwright-core'
import { createFilmPiece, createFilmStart, type EncodedFrame, TICKS_PER_SECOND } from './mp4'
import { type CameraView, drawScene, maxCameraView, FILM_SECONDS } from './scene'

const folder = join(import.meta.dirname, 'film')
const frameRate = 8
const qualities = {
  hd: { width: 704, height: 396, bitrate: 140_000 },
  smooth: { width: 320, height: 180, bitrate: 45_000 },
}

type Encoded = { description: number[]; frames: { isKey: boolean; content: number[] }[] }

function drawFrames(view: CameraView, { width, height }: { width: number; height: number }): string[] {
  const canvas = createCanvas(width, height)
  return Array.from({ length: FILM_SECONDS * frameRate }, (_, index) => {
    drawScene(canvas.getContext('2d'), view, index / frameRate)
    return canvas.toDataURL('image/png')
  })
}

/** Encodes the pictures as video frames. Runs in the browser. */
async function encode({
  pictures,
  frameRate,
  ...format
}: {
  pictures: string[]
  frameRate: number
  width: number
  height: number
  bitrate: number
}): Promise<Encoded> {
  const result: Encoded = { description: [], frames: [] }
  const bytes = (source: AllowSharedBufferSource) => [...new Uint8Array(source as ArrayBuffer)]
  const encoder = new VideoEncoder({
    output(chunk, metadata) {
      const content = new ArrayBuffer(chunk.byteLength)
      chunk.copyTo(content)
      result.frames.push({ isKey: chunk.type === 'key', content: bytes(content) })
      const description = metadata?.decoderConfig?.description
      if (description) result.description = bytes(description)
    },
    error(error) {
      throw error
    },
  })
  encoder.configure({
    ...format,
    codec: 'avc1.42001f',
    framerate: frameRate,
    latencyMode: 'quality',
    avc: { format: 'avc' },
  })
  for (const [index, picture] of pictures.entries()) {
    const image = await createImageBitmap(await (await fetch(picture)).blob())
    const frame = new VideoFrame(image, { timestamp: (index * 1_000_000) / frameRate })
    encoder.encode(frame, { keyFrame: index === 0 })
    frame.close()
  }
  await encoder.flush()
  return result
}

function* allViews(): Generator<CameraView> {
  for (let pan = 0; pan <= maxCameraView.pan; pan++) {
    for (let tilt = 0; tilt <= maxCameraView.tilt; tilt++) {
      for (let zoom = 0; zoom <= maxCameraView.zoom; zoom++) yield { pan, tilt, zoom }
    }
  }
}

// Browsers encode video only for pages from HTTPS or localhost, so the page needs a server.
const server = createServer((_, response) => response.writeHead(200, { 'Content-Type': 'text/html' }).end()).listen(0)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage()
await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`)
await page.evaluate('globalThis.__name = (value) => value')
mkdirSync(folder, { recursive: true })
for (const [quality, format] of Object.entries(qualities)) {
  for (const view of allViews()) {
    const { description, frames } = await page.evaluate(encode, {
      pictures: drawFrames(view, format),
      frameRate,
      ...format,
    })
    const content: EncodedFrame[] = frames.map((frame) => ({ ...frame, content: Uint8Array.from(frame.content) }))
    const name = `${quality}-${view.pan}${view.tilt}${view.zoom}.m4s`
    writeFileSync(join(folder, name), createFilmPiece(content, TICKS_PER_SECOND / frameRate))
    writeFileSync(
      join(folder, `${quality}.mp4`),
      createFilmStart({ ...format, description: Uint8Array.from(description) }),
    )
  }
}
await browser.close()
server.close()
