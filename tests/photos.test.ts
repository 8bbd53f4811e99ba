/*
 * Calls the camera functions of `NativeUtil` within the index page, answers the file chooser they
 * open, and checks the pictures they store or the error they end with. Each test starts the call
 * without awaiting it, feeds or cancels the chooser, and only then awaits the result. `look`
 * decodes a stored picture in the page and judges its size, its direction and its stamp by pixels.
 */
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ApplicationEx } from '../src/app/objectStorage'
import type { NativeUtil } from '../src/native'
import type { SampleServer } from '../server/start'
import { measureLongestTask } from './support/longestTask'
import { EXIF_TURNED_RIGHT, writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

declare global {
  // Lets the callbacks of `evaluate` use these objects of the page with their types. The imports
  // are types only, so none of the app's code is loaded into the test process.
  interface Window {
    NativeUtil: typeof NativeUtil
    ApplicationEx: typeof ApplicationEx
  }
}

let server: SampleServer
let phone: TestPhone
let page: Frame

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
  page = await phone.view('#/index')
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

/**
 * The size of a stored picture, whether it stands upright (its green field is in the upper right corner), and whether
 * it has the red stamp.
 */
const look = (path: string) =>
  page.evaluate(async (file) => {
    // The stored path has to be turned into an address that `fetch` can load.
    const picture = await createImageBitmap(await (await fetch(window.NativeUtil.transformUriToPlusLocal(file))).blob())
    const { width, height } = picture
    const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
    context.drawImage(picture, 0, 0)
    // At 1280 by 1706, this is the pixel near x 1216, y 85.
    const [red, green] = context.getImageData(width * 0.95, height * 0.05, 1, 1).data
    const corner = context.getImageData(width * 0.6, height * 0.94, width * 0.38, height * 0.04).data
    const isRed = (index: number) => corner[index]! > 200 && corner[index + 1]! < 90 && corner[index + 2]! < 90
    const reds = Array.from({ length: corner.length / 4 }, (_, pixel) => pixel * 4).filter(isRed).length
    // A share is asked for, so that a few stray red pixels don't count as a stamp. At 1280 by 1706
    // the area has 486 by 68 pixels, of which at least 661 must be red.
    return { width, height, isUpright: green! > 200 && red! < 60, isStamped: reds / (corner.length / 4) > 0.02 }
  }, path)

it('a photo that was taken sideways is stored upright and stamped, without blocking the page', async () => {
  const path = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { orientation: EXIF_TURNED_RIGHT })
  const opening = phone.page.waitForEvent('filechooser')
  // Not awaited here: the call can't finish before the chooser has its file, and the test would
  // hang.
  const taking = page.evaluate(() => window.NativeUtil.addPhoto())
  const camera = await opening
  const longest = await measureLongestTask(phone.page, async () => {
    await camera.setFiles(path)
    await taking
  })
  const { source, foreground, thumb } = await taking
  // A value of 0 would mean that nothing was measured, and the limit below would prove nothing.
  expect(longest).toBeGreaterThan(0)
  expect(longest).toBeLessThan(300)
  // Upright at 3 to 4, a width of 1280 gives 1706.67 and a width of 200 gives 266.67. Both heights
  // are cut to whole pixels.
  expect(await look(source)).toEqual({ width: 1280, height: 1706, isUpright: true, isStamped: false })
  expect(await look(foreground!)).toEqual({ width: 1280, height: 1706, isUpright: true, isStamped: true })
  expect(await look(thumb!)).toMatchObject({ width: 200, height: 266, isUpright: true })

  const photo = { source, foreground, thumb, CreateTime: 1 }
  // The uploaded file must bear the stamp, so sending `source` in place of `foreground` would fail
  // the last check.
  const [file] = await page.evaluate((given) => window.NativeUtil.uploadImgs([given as never]), photo)
  const address = await page.evaluate((path) => window.ApplicationEx.fillSourceHost(path), file!.Address)
  expect(await look(address)).toEqual({ width: 1280, height: 1706, isUpright: true, isStamped: true })
})

it('a rotation that the caller asks for replaces the one that the photo file names', async () => {
  const path = await writePhoto(phone.page, join(phone.folder, 'turned.jpg'), { orientation: EXIF_TURNED_RIGHT })
  const opening = phone.page.waitForEvent('filechooser')
  const taking = page.evaluate(() => window.NativeUtil.openCamera({ rotate: 0 }))
  await (await opening).setFiles(path)
  // Wider than high: the turn named in the file, which made the first test's photo upright, was
  // not applied.
  expect(await taking).toMatchObject({ width: 1280, height: 960 })
})

it('a camera that the user cancels ends with an error named "cancelled", and leaves no loading layer', async () => {
  const opening = phone.page.waitForEvent('filechooser')
  // The error is caught within the page, so only its name, a plain string, has to cross to the
  // test.
  const taking = page.evaluate(() => window.NativeUtil.addPhoto().catch((error: Error) => error.name))
  await (await opening).element().dispatchEvent('cancel')
  expect(await taking).toBe('cancelled')
  // A camera that closes so soon was refused by the system, and the user is told how to allow it.
  await phone.waitForToast('请在手机的系统设置中允许浏览器使用相机')
  // Polled, because the layer may need a moment to go.
  await expect.poll(() => phone.page.frames().filter((frame) => frame.url().includes('waiting')).length).toBe(0)
})
