/*
 * Uploads photos and a large file from within the phone's pages, and checks that their pixels or
 * bytes come back as expected. The whole suite runs twice, with the object storage switched on and
 * off, each time with its own server and phone. The helpers run inside a frame and use the globals
 * of the page, so only plain data passes between them and the tests. Faults on the server break
 * connections, and expired logins force the page to renew them on its own.
 */
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import type { ApplicationEx } from '../src/app/objectStorage'
import type { NativeUtil } from '../src/native'
import { startSite, TestPhone } from './support/site'

interface Page {
  NativeUtil: typeof NativeUtil
  ApplicationEx: typeof ApplicationEx
  REQUEST_URL: Record<string, string>
}

/** Stores a blue photo, and a copy with a red corner as its watermark. */
const makePhoto = (page: Frame) =>
  page.evaluate(async () => {
    const { NativeUtil } = window as unknown as Page
    const canvas = Object.assign(document.createElement('canvas'), { width: 800, height: 600 })
    const context = canvas.getContext('2d')!
    // Draws on the one shared canvas, so each call keeps what earlier calls have drawn. The blue
    // photo must therefore be stored before the red corner is added.
    const fill = async (color: string, box: [number, number, number, number], path: string) => {
      context.fillStyle = color
      context.fillRect(...box)
      return (await NativeUtil.transformBase64ToBitmap(canvas.toDataURL(), path)).target
    }
    const source = await fill('#00f', [0, 0, 800, 600], '_doc/photos/site.jpg')
    // The red box runs from (400, 300) to (800, 600), the lower right quarter.
    return { source, foreground: await fill('#f00', [400, 300, 400, 300], '_doc/photos/fore_site.png') }
  })

/** The size of an uploaded picture's thumbnail, and its colours in the upper left and lower right corner. */
const look = (page: Frame, address: string) =>
  page.evaluate(async (address) => {
    // `crossOrigin` has to be set before `src`: the pixels of a picture from another origin can't
    // be read from a canvas unless it was requested with CORS.
    const picture = Object.assign(new Image(), { crossOrigin: '' })
    picture.src = (window as unknown as Page).ApplicationEx.getPublicThumbnail(address)
    await picture.decode()
    const { width, height } = picture
    const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
    context.drawImage(picture, 0, 0)
    const strongest = (x: number, y: number) => {
      const [red = 0, , blue = 0] = context.getImageData(x, y, 1, 1).data
      // Only compares the two channels, because compression and scaling may shift the exact
      // values.
      return red > blue ? 'red' : 'blue'
    }
    // In a thumbnail of 100 × 75, the red quarter starts at about (50, 38), so (90, 65) lies well
    // inside it.
    return { width, height, colors: [strongest(10, 10), strongest(90, 65)] }
  }, address)

/** Uploads a file of 5 MB and downloads it again. Returns whether it is unchanged, and the reported progress. */
const sendLargeFile = (page: Frame) =>
  page.evaluate(async () => {
    const { NativeUtil, ApplicationEx, REQUEST_URL } = window as unknown as Page
    // The bytes repeat every 251 places. Common part sizes such as 1 MiB are no multiple of 251,
    // so parts that are swapped or missing change the content.
    const content = Uint8Array.from({ length: 5_000_000 }, (_, index) => (index * 31) % 251)
    const percents: number[] = []
    const address = `${REQUEST_URL.FileUpload}?token=${NativeUtil.storage<string>('UserToken')}`
    const {
      PostContent: [stored],
    } = await NativeUtil.uploadFile(address, [new File([content], 'plan.dwg')], null, ({ uploaded, total }) =>
      percents.push((uploaded / total) * 100),
    )
    const {
      success: [fetched],
    } = await NativeUtil.downloadFile(ApplicationEx.fillSourceHost(stored!.Address))
    const back = new Uint8Array(await (await fetch(`/${fetched!.file}`)).arrayBuffer())
    // Compares the lengths first, since `every` alone would accept a file that was cut short.
    return { whole: back.length === content.length && back.every((byte, index) => byte === content[index]), percents }
  })

/**
 * An error in the page rejects this promise, which lets a test expect the message.
 */
const upload = (page: Frame, photo: { source: string; foreground: string }) =>
  page.evaluate((photo) => (window as unknown as Page).NativeUtil.uploadImgs([photo]), photo)

describe.each([
  [true, 'ObjectStorage/POST'],
  [false, 'File/UploadAndMergeImg'],
])('file transfers with the object storage switched on: %s', (open, action) => {
  let server: SampleServer
  let phone: TestPhone

  beforeAll(async () => {
    server = await startSite({ objectStorage: open })
    phone = await TestPhone.signedIn(server, '13800000001')
    await phone.view('#/index')
  })
  afterAll(async () => {
    await phone.close()
    await server.close()
  })

  it('a photo is uploaded with its watermark after a broken connection and an expired login', async () => {
    const page = await phone.view('#/index')
    const photo = await makePhoto(page)
    server.faults.add({ action, cut: true })
    await expect(upload(page, photo)).rejects.toThrow('upload failure')
    server.faults.clear()
    // Both the login and the credentials are now invalid, so the next upload succeeds only if the
    // page gets new ones without help.
    server.expireTokens()
    server.expireCredentials()
    const [stored] = await upload(page, photo)
    // 800 × 600 shrinks to an eighth. Without the watermark, both corners would be blue.
    expect(await look(await phone.view('#/preload'), stored!.Address)).toEqual({
      width: 100,
      height: 75,
      colors: ['blue', 'red'],
    })
  })

  it('a large file arrives unchanged even if the upload of one of its parts fails', async () => {
    // Fails twice, because the browser itself repeats a request if an open connection breaks.
    if (open) server.faults.add({ action: 'ObjectStorage/PUT', cut: true, times: 2 })
    const { whole, percents } = await sendLargeFile(await phone.view('#/index'))
    expect(whole).toBe(true)
    // If the bytes of a repeated part were counted twice, the last value would exceed 100.
    expect(percents.at(-1)).toBeCloseTo(100)
  })
})
