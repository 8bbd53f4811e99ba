/*
 * Takes photos with the camera or picks them from the album, draws a line on them in the editor,
 * and checks by dialogs, tiles and pixels what the form and the album show afterwards. The tests
 * share one server, one signed-in phone and one photo file, and they must run in order: the last
 * one begins in the viewer that the album test leaves open, and counts on the photo which that
 * test took. `addTo`, `drawLine` and `leaveChanged` move the phone from page to page, while `look`
 * reads the finished picture.
 */
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

/**
 * Red, green and blue. The album test compares them exactly, so a difference of 1 in one channel
 * fails it, whereas the test of the long photo sets only limits.
 */
const BLUE = [16, 174, 255]

let server: SampleServer
let phone: TestPhone
let photo: string

beforeAll(async () => {
  server = await startSite()
  // The swipe in the last test starts at x 300, y 300 and has to lie within this viewport.
  phone = await TestPhone.signedIn(server, '13800000001', { viewport: { width: 360, height: 640 } })
  photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 1600, height: 1200 })
})

afterAll(async () => {
  await phone.close()
  await server.close()
})

async function addTo(form: Frame, way: string) {
  // The menu opens in a view of its own, outside the form. What the choice opens isn't awaited
  // here, so a caller who expects a file chooser has to listen for it before the call.
  await form.getByRole('button', { name: '添加', exact: true }).click()
  await (await phone.view('meunList')).getByText(way).click()
}

/** Draws a blue line through the middle of the photo in the editor. */
async function drawLine() {
  await phone.inFront('#/cameraDoodle')
  const editor = await phone.view('#/cameraDoodle')
  await editor.getByRole('radio', { name: '蓝色' }).click()
  // The box is measured from the corner of the whole page, even for a canvas within a frame, and
  // so fits `page.mouse`.
  const { x, y, width, height } = (await editor.locator('canvas').boundingBox())!
  await phone.page.mouse.move(x + width * 0.2, y + height / 2)
  await phone.page.mouse.down()
  // On a canvas 300 wide at x 30, the line runs from 90 to 270 and crosses the middle at 180, the
  // spot that `look` samples. The steps send moves in between, as a real finger does.
  await phone.page.mouse.move(x + width * 0.8, y + height / 2, { steps: 8 })
  await phone.page.mouse.up()
  return editor
}

const saveLine = async () => (await drawLine()).getByRole('button', { name: '确定' }).click()

/** Leaves the page in front without saving its changes, which it asks about. */
async function leaveChanged(next = 'console') {
  // Also a check: if the page closed without asking, there would be no button to click, and the
  // test would fail.
  await phone.goBack()
  await (await phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await phone.inFront(next)
}

/** The colour in the middle of the picture, and whether its lower right corner bears the red stamp. */
const look = (page: Frame, selector: string) =>
  page.locator(selector).evaluate(async (image: HTMLImageElement) => {
    // Loads the image file anew and decodes it at its own size, so the result doesn't depend on
    // how large the page shows it.
    const picture = await createImageBitmap(await (await fetch(image.src)).blob())
    const { width, height } = picture
    const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
    context.drawImage(picture, 0, 0)
    // In a picture of 1280 by 960, this area begins near x 768, y 883. One red pixel within it is
    // enough for `isStamped`.
    const corner = context.getImageData(width * 0.6, height * 0.92, width * 0.38, height * 0.06).data
    const isRed = (at: number) => corner[at]! > 200 && corner[at + 1]! < 60 && corner[at + 3]! > 200
    return {
      middle: [...context.getImageData(width / 2, height / 2, 1, 1).data].slice(0, 3),
      isStamped: Array.from({ length: corner.length / 4 }, (_, pixel) => pixel * 4).some(isRed),
    }
  })

it('a new photo stays when its user leaves the editor, which asks him only if he has drawn', async () => {
  await phone.open('checkProblemAdd')
  const form = await phone.view('#/checkProblemAdd')
  // Listens before the click, since a chooser that opens earlier than the listener would be
  // missed.
  const camera = phone.page.waitForEvent('filechooser')
  await addTo(form, '拍摄')
  await (await camera).setFiles(photo)
  await phone.inFront('#/cameraDoodle')
  // Nothing has been drawn yet, so the form has to come to the front without a dialog.
  await phone.goBack()
  await phone.inFront('#/checkProblemAdd')
  const tile = form.getByRole('button', { name: '第1张', exact: true })
  await tile.click()
  await drawLine()
  await leaveChanged('#/checkProblemAdd')
  // The line was dropped, but the photo must still have its tile.
  await tile.waitFor()
  // The form holds a photo that was never submitted, so it asks as well.
  await leaveChanged()
})

it('a very long photo that is drawn on in the editor shows the drawing in the form', async () => {
  await phone.open('checkProblemAdd')
  const form = await phone.view('#/checkProblemAdd')
  const picture = await writePhoto(phone.page, join(phone.folder, 'long.jpg'), { width: 600, height: 4200 })
  const camera = phone.page.waitForEvent('filechooser')
  await addTo(form, '拍摄')
  await (await camera).setFiles(picture)
  await saveLine()
  await phone.inFront('#/checkProblemAdd')
  const { middle } = await look(form, '.photo-grid img')
  // Blue above 200 together with red below 90 tells the line from a white or grey ground, and
  // leaves room for the colour shifts of scaling and JPEG.
  expect(middle[2]).toBeGreaterThan(200)
  expect(middle[0]).toBeLessThan(90)
  await leaveChanged()
})

it('a photo from the album that is drawn on in a form shows the drawing in the album, too, and keeps its stamp', async () => {
  await phone.open('photos')
  const album = await phone.view('#/photos')
  const camera = phone.page.waitForEvent('filechooser')
  await album.getByRole('button', { name: '拍照' }).click()
  await (await camera).setFiles(photo)
  await album.locator('.tile').waitFor()
  // Waits until the loading layer has gone, which stays a moment so as not to flicker.
  await phone.inFront('#/photos')
  await phone.goBack()
  await phone.inFront('console')

  await phone.open('checkProblemAdd')
  const form = await phone.view('#/checkProblemAdd')
  await addTo(form, '从APP相册选择')
  await phone.inFront('#/photos')
  const choice = await phone.view('#/photos')
  await choice.getByRole('checkbox', { name: '选择照片' }).click()
  await choice.getByRole('button', { name: '确定' }).click()
  await form.getByRole('button', { name: '第1张', exact: true }).click()
  await saveLine()
  await phone.inFront('#/checkProblemAdd')
  // The form is given up here, so what the album shows next can't depend on the form being
  // submitted.
  await leaveChanged()

  await phone.open('photos')
  await (await phone.view('#/photos')).locator('.tile > button').first().click()
  await phone.inFront('#/photosDetail')
  const viewer = await phone.view('#/photosDetail')
  // `nth` counts from 0, so this is the second image that matches within the slides.
  expect(await look(viewer, '.slide img >> nth=1')).toEqual({ middle: BLUE, isStamped: true })
})

it('a tick during a swipe selects the photo that slides in, not the one before', async () => {
  // The viewer is still open from the test before.
  await phone.goBack()
  await phone.inFront('#/photos')
  const album = await phone.view('#/photos')
  const camera = phone.page.waitForEvent('filechooser')
  await album.getByRole('button', { name: '拍照' }).click()
  await (await camera).setFiles(photo)
  // The second tile proves that the album now holds the earlier photo as well as the new one.
  await album.locator('.tile').nth(1).waitFor()
  await phone.inFront('#/photos')
  await phone.page.getByText('多选').click()
  await album.getByRole('button', { name: '查看照片' }).first().click()
  await phone.inFront('#/photosDetail')
  const viewer = await phone.view('#/photosDetail')
  // Goes from x 300 to x 100. No wait for the end of the slide follows, because the tap has to
  // come while the photos may still be moving.
  await phone.swipe({ x: 300, y: 300 }, -200)
  await viewer.getByRole('checkbox').tap()
  await phone.goBack()
  await phone.inFront('#/photos')
  const ticks = album.getByRole('checkbox', { name: '选择照片' })
  // The viewer was opened on the first photo, so a tick that went to the photo before the swipe
  // would give `[true, false]`.
  expect(await Promise.all([0, 1].map((place) => ticks.nth(place).isChecked()))).toEqual([false, true])
})
