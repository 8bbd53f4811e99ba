/*
 * Operates the picture viewer and the PDF viewer with touch gestures and measures where pictures
 * and pages lie on the screen afterwards. The tests share one server and one phone, and the
 * pictures and documents come from routes in the phone's browser context. These routes stay in
 * place after a test, so each test uses file names of its own. Positions are polled, because the
 * viewers move with animations. The expected numbers follow from a screen that is 390 px wide,
 * whose middle is at x = 195.
 */
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { makePdf } from './support/pdf'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

type Finger = readonly [x: number, y: number]

let server: SampleServer
let phone: TestPhone

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
})
afterAll(async () => {
  await phone.close()
  await server.close()
})

/** Moves one or more fingers over the screen. Each argument holds the points of all fingers at one moment. */
async function touch(...places: (readonly Finger[])[]) {
  const session = await phone.context.newCDPSession(phone.page)
  for (const [index, fingers] of places.entries()) {
    const touchPoints = fingers.map(([x, y], id) => ({ x, y, id }))
    await session.send('Input.dispatchTouchEvent', { type: index ? 'touchMove' : 'touchStart', touchPoints })
  }
  // A touch end carries no points: it lifts all fingers together.
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await session.detach()
}

/**
 * Moves 240 px to the left. The 2 px of vertical drift imitate a real finger.
 */
const swipeLeft = () => touch([[330, 450]], [[200, 452]], [[90, 450]])
/**
 * The distance grows from 50 to 150 to 200 px, four times the start, while the middle stays at x =
 * 195.
 */
const pinchOut = () =>
  touch(
    [
      [170, 450],
      [220, 450],
    ],
    [
      [120, 450],
      [270, 450],
    ],
    [
      [95, 450],
      [295, 450],
    ],
  )
/**
 * The distance shrinks from 350 to 30 px, far more than is needed to undo `pinchOut`.
 */
const pinchIn = () =>
  touch(
    [
      [20, 450],
      [370, 450],
    ],
    [
      [120, 450],
      [270, 450],
    ],
    [
      [180, 450],
      [210, 450],
    ],
  )

const picture = (colour: string, width: number, height: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/></svg>`

async function servePictures(late: Promise<unknown>) {
  await phone.context.route('**/shown/*.svg*', async (route) => {
    // `green-800-600.svg` splits into `green`, `800`, `600` and `svg`, so the name alone decides
    // what is served.
    const [colour = '', width, height] = new URL(route.request().url()).pathname.split('/').at(-1)!.split(/[-.]/)
    // Holds back only the green picture, until the test lets it go.
    if (colour === 'green') await late
    if (colour === 'broken') return route.fulfill({ status: 404 })
    return route.fulfill({ body: picture(colour, Number(width), Number(height)), contentType: 'image/svg+xml' })
  })
}

async function openPictures(list: unknown[], index: number): Promise<Frame> {
  const page = await phone.view('console')
  await page.evaluate((text) => {
    const { NativeUtil } = window
    // The viewer finds the list in the session under the name in its address, so it must be stored
    // before the page opens.
    NativeUtil.session('imgList', text)
  }, JSON.stringify(list))
  await phone.open(`pictureView?session=imgList&index=${index}`)
  return phone.view('#/pictureView')
}

/**
 * The picture in the middle of the screen, with its size. `layered`: all layers of the picture lie exactly on each
 * other.
 */
const shown = (view: Frame) =>
  view.evaluate(async () => {
    // Gives a running animation time to end before anything is measured.
    await new Promise((resolve) => setTimeout(resolve, 400))
    // The slide at the left edge of the screen is the visible one; its neighbours lie a screen's
    // width away. The 2 px allow for rounding.
    const shownSlide = [...document.querySelectorAll('.slide')].find(
      (slide) => Math.abs(slide.getBoundingClientRect().x) < 2,
    )!
    const boxes = [...shownSlide.querySelectorAll('img')].map((image) => image.getBoundingClientRect())
    const { x, y, width, height } = boxes[0]!
    const colour = /(\w+)-/.exec(shownSlide.querySelector('img')!.src)?.[1]
    const layered = boxes.every((box) => box.x === x && box.y === y && box.width === width && box.height === height)
    return { colour, x: Math.round(x), width: Math.round(width), height: Math.round(height), layered }
  })

test('the picture viewer turns with a swipe and zooms with two fingers, and a late picture does not move it', async () => {
  let release = () => {}
  await servePictures(
    new Promise<void>((resolve) => {
      release = resolve
    }),
  )
  const at = (name: string) => `${SITE_ADDRESS}/shown/${name}.svg`
  // Holds the cases in the order of the swipes: the late picture lies before the first one shown,
  // then come a pair that forms layers, a small picture and a broken one. The 2000 grey ones make
  // the list long enough to show that the viewer doesn't build a slide for each.
  const album = [
    at('green-800-600'),
    [at('red-1600-1200'), at('black-800-600')],
    at('blue-100-50'),
    at('broken-1-1'),
    ...Array.from({ length: 2000 }, (_, index) => at(`grey-${index + 10}-10`)),
  ]
  const view = await openPictures(album, 1)
  await view.locator('img[src*=red]').waitFor()
  // 1600 × 1200 fitted to a width of 390 gives a height of 292.5, rounded to 293.
  await expect.poll(() => shown(view)).toEqual({ colour: 'red', x: 0, width: 390, height: 293, layered: true })

  await pinchOut()
  // Four times 390 is 1560, as the fingers end four times as far apart.
  await expect.poll(() => shown(view)).toMatchObject({ colour: 'red', width: 1560, layered: true })
  await swipeLeft()
  // While a picture is enlarged, a swipe moves it and doesn't turn to the next one.
  await expect.poll(() => shown(view)).toMatchObject({ colour: 'red', width: 1560 })
  await pinchIn()
  // The fingers alone would make it narrower than the screen, but it settles at the full width
  // again.
  await expect.poll(() => shown(view)).toMatchObject({ colour: 'red', x: 0, width: 390 })

  await swipeLeft()
  // A picture smaller than the screen isn't enlarged. It is centred: (390 − 100) / 2 = 145.
  await expect.poll(() => shown(view)).toMatchObject({ colour: 'blue', x: 145, width: 100 })
  // The green picture loads only now, two places before the visible one, and must not push that
  // one aside.
  release()
  await view.waitForTimeout(300)
  await expect.poll(() => shown(view)).toMatchObject({ colour: 'blue' })
  await swipeLeft()
  await view.getByText('点击重试').waitFor()
  // Only three slides exist, although the list has 2004 entries.
  await expect.poll(() => view.locator('.slide').count()).toBe(3)
  await phone.page.goBack()
  await phone.inFront('console')
})

test('a long PDF opens at once, holds only the drawings near the screen, and zooms around the fingers', async () => {
  await phone.context.route('**/plan.pdf', (route) =>
    route.fulfill({ body: makePdf(200), contentType: 'application/pdf' }),
  )
  await phone.open(`pdfVIew?url=${encodeURIComponent(`${SITE_ADDRESS}/plan.pdf`)}`)
  const view = await phone.view('#/pdfVIew')
  // Waits until the given page is drawn, then counts all drawn ones. Each page has a canvas at its
  // own index, and a width of 0 means that nothing is drawn on it.
  const drawn = async (page: number) => {
    await view.waitForFunction((index) => document.querySelectorAll('canvas')[index]?.width, page - 1)
    return view.evaluate(() => [...document.querySelectorAll('canvas')].filter(({ width }) => width).length)
  }
  expect(await drawn(1)).toBeLessThan(6)
  // All pages have their place from the start, even though few are drawn, so any of them can be
  // scrolled to.
  await expect.poll(() => view.locator('.page').count()).toBe(200)

  await view
    .locator('.page')
    .nth(149)
    .evaluate((page) => page.scrollIntoView({ block: 'center' }))
  expect(await drawn(150)).toBeLessThan(9)
  // Waits until the loading layer has gone, which stays a moment so as not to flicker.
  await phone.page.waitForFunction(() => !document.querySelector('[data-id^="loading_webview"]'))
  await pinchOut()
  const place = () => view.locator('.page').nth(149).boundingBox()
  // The fingers ask for four times the size, but the page stops at 780 px, twice the width of the
  // screen.
  await expect.poll(async () => (await place())!.width).toBe(780)
  const page = await place()
  // The fingers were at y = 450. The page must still cover that height, or the zoom has moved it
  // away from them.
  expect(page!.y).toBeLessThan(450)
  expect(page!.y + page!.height).toBeGreaterThan(450)
  await phone.page.goBack()
  await phone.inFront('console')
})

test('while a PDF loads, its loading layer can be closed, and the back key leaves the page', async () => {
  // Never answers, so the document keeps loading for the whole test.
  await phone.context.route('**/slow.pdf', () => {})
  const address = `pdfVIew?url=${encodeURIComponent(`${SITE_ADDRESS}/slow.pdf`)}`
  await phone.open(address, 'UILiber/waiting')
  await (await phone.view('UILiber/waiting')).getByRole('button', { name: '关闭' }).click()
  await phone.inFront('#/pdfVIew')
  await phone.page.goBack()
  await phone.inFront('console')

  // This time the layer is still open, and a single step back must close both it and the page.
  await phone.open(address, 'UILiber/waiting')
  await phone.page.goBack()
  await phone.inFront('console')
})

test('a file that is not a PDF is reported as damaged', async () => {
  // The content type claims a PDF, so only the content can reveal the damage.
  await phone.context.route('**/note.pdf', (route) => route.fulfill({ body: 'note', contentType: 'application/pdf' }))
  await phone.open(`pdfVIew?url=${encodeURIComponent(`${SITE_ADDRESS}/note.pdf`)}`)
  await (await phone.view('#/pdfVIew')).getByText('文件已损坏').waitFor()
})
