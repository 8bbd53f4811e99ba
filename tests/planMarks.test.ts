/*
 * Taps, pinches and deletes marks on two pages that show a plan, and checks where the marks end
 * up. The first test opens the marker page by script from the index page and gets the marks back
 * through an event; the second works on the drawing of piles, with clicks made in the page so that
 * the time between them is exact. Places are compared in percent of the plan, which makes them
 * independent of zoom and screen. Each test has a phone of its own, and they share only the
 * server.
 */
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { pinch, waitForStillBox } from './support/plans'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

/**
 * Both values are percentages of the plan, from its upper left corner.
 */
interface Place {
  left: number
  top: number
}

/**
 * The part of the page's global scope that the first test uses. `marks` is added by the test
 * itself, to keep the answer of the marker page.
 */
interface Globals {
  NativeUtil: {
    session(key: string, value: unknown): void
    openPage(route: string, query: object): void
  }
  EventUtil: { on(event: string, listener: (event: unknown, data: Place[]) => void): void }
  marks: Place[]
}

/** The positions of the marks, in whole percent of the plan as it is shown now. */
const shownPlaces = (page: Frame) =>
  page.locator('.marks').evaluate((layer) => {
    const area = layer.getBoundingClientRect()
    return [...layer.querySelectorAll('.dot')].map((dot) => {
      const { left, top } = dot.getBoundingClientRect()
      // The plan and its dots are measured at the same moment. With the plan at x 20 and 400 wide,
      // a dot at x 100 gives (100 - 20) / 400 = 20 %, and the same after a zoom.
      return [Math.round(((left - area.left) / area.width) * 100), Math.round(((top - area.top) / area.height) * 100)]
    })
  })

test('marks are set and deleted on a plan, and keep their positions when it is zoomed', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const opener = await phone.view('#/index')
  const show = async (planUrl: string, mark = { left: 20, top: 80 }) => {
    // `evaluate` passes on a single argument, so plan and mark travel as a pair.
    await opener.evaluate(
      ([plan, marked]) => {
        const page = window as unknown as Globals
        // The listener lives in the index page, which stays open behind the marker page, so the
        // answer can still be read when that one has closed.
        page.EventUtil.on('MARKED', (_event, marks) => {
          page.marks = marks
        })
        // The mark has to be stored before the page opens, and as JSON text, not as an object.
        page.NativeUtil.session('markList', JSON.stringify([marked]))
        page.NativeUtil.openPage('markerPage', { planUrl: plan, call: 'MARKED', parent: 'index' })
      },
      [planUrl, mark] as const,
    )
    await phone.inFront('#/markerPage')
    return phone.view('#/markerPage')
  }
  const page = await show('UploadFiles/plans/floor-2x2.png')
  await page.locator('.dot').waitFor()
  // The taps below are computed from this box, so the plan must have come to rest first.
  const { x, y, width, height } = await waitForStillBox(page)
  // Holds only until the plan is zoomed, as the box isn't measured again.
  const at = (left: number, top: number) => ({ x: x + (width * left) / 100, y: y + (height * top) / 100 })

  // Two quick taps on one spot, as by a finger in a glove, set one mark.
  await phone.tapTwice(at(50, 50).x, at(50, 50).y)
  await phone.page.touchscreen.tap(at(80, 20).x, at(80, 20).y)
  await expect
    .poll(() => shownPlaces(page))
    .toEqual([
      [20, 80],
      [50, 50],
      [80, 20],
    ])

  // The first finger of a pinch may come down on a mark.
  await pinch(phone, [at(50, 50), at(60, 50)], [at(5, 50), at(95, 50)])
  await expect.poll(async () => (await page.locator('.marks').boundingBox())!.width).toBeGreaterThan(width * 2)
  await expect
    .poll(() => shownPlaces(page))
    .toEqual([
      [20, 80],
      [50, 50],
      [80, 20],
    ])

  // The marks are numbered by their order: once the second of three is gone, the third becomes
  // "标记2" and "标记3" disappears.
  await page.getByRole('button', { name: '标记2' }).tap()
  await (await phone.view('dialog')).getByText('删除', { exact: true }).click()
  await page.getByRole('button', { name: '标记3' }).waitFor({ state: 'detached' })
  await phone.page.getByRole('button', { name: '提交' }).last().click()
  await phone.inFront('console')
  const answer = await opener.evaluate(() => (window as unknown as Globals).marks)
  expect(answer.map(({ left, top }) => [Math.round(left), Math.round(top)])).toEqual([
    [20, 80],
    [80, 20],
  ])

  // A mark in the lower right corner must lie within the plan, whose edge is that of the screen.
  const edge = await show('UploadFiles/plans/floor-2x2.png', { left: 100, top: 100 })
  const plan = await waitForStillBox(edge)
  const dot = (await edge.locator('.dot').boundingBox())!
  // `toBeCloseTo` allows less than 0.005 pixels here, so the dot's right edge has to meet that of
  // the plan.
  expect(dot.x + dot.width).toBeCloseTo(plan.x + plan.width)
  expect(dot.y + dot.height).toBeCloseTo(plan.y + plan.height)
  // Going back without "提交" drops the new mark, once the user has confirmed.
  await phone.page.touchscreen.tap(plan.x + plan.width / 2, plan.y + plan.height / 2)
  // The new mark must be there before going back, or there would be nothing to ask about.
  await edge.getByRole('button', { name: '标记2' }).waitFor()
  await phone.goBack()
  await (await phone.view('dialog')).getByRole('button', { name: '继续退出' }).click()
  await phone.inFront('console')

  await phone.context.setOffline(true)
  const missing = await show('UploadFiles/plans/none.png')
  await missing.getByText('手机上没有这张平面图').waitFor()
  await phone.close()
})

test('a quick second tap on a plan moves the new point, but does not press the buttons that appear beside it', async () => {
  const phone = await TestPhone.signedIn(server, '13800000003')
  await phone.open('pileFoundation?')
  await phone.inFront('#/pileFoundation?')
  const page = await phone.view('#/pileFoundation?')
  const { x, y, width, height } = await waitForStillBox(page)

  /** Taps these points quickly one after the other. Returns the index of the tap that set the mark, -1 if none did. */
  const touch = (...places: [x: number, y: number][]) =>
    page.evaluate(async (touches) => {
      const positions: string[] = []
      let time = performance.now()
      const layer = document.querySelector('.marks')!
      const percent = (part: number, whole: number) => `${Math.round((part / whole) * 100)}%`
      for (const [clientX, clientY] of touches) {
        // Measured before each tap, because the plan may have moved after the one before.
        const area = layer.getBoundingClientRect()
        positions.push([percent(clientX - area.left, area.width), percent(clientY - area.top, area.height)].join())
        const click = new MouseEvent('click', { bubbles: true, clientX, clientY })
        // Sets the time between the taps to 40 ms, however busy the machine is.
        Object.defineProperty(click, 'timeStamp', { value: (time += 40) })
        // Sends the click to whatever lies on top at that moment, so a button that has just
        // appeared under the finger would really be pressed.
        document.elementFromPoint(clientX, clientY)!.dispatchEvent(click)
        // Gives the page real time to show its answer to this tap before the next one.
        await new Promise((resolve) => {
          setTimeout(resolve, 40)
        })
      }
      const { left, top } = layer.querySelector<HTMLElement>('.mark')?.style ?? { left: 'none', top: '' }
      // A mark at 30.2 % and 91.8 % becomes "30%,92%" and is looked up among the taps. Without a
      // mark this gives "0%,0%", which isn't found unless a tap hit the very corner. Two taps on
      // one place give 0, the first index.
      return positions.indexOf([left, top].map((each) => `${Math.round(Number(/[\d.]+/.exec(each)))}%`).join())
    }, places)

  // Read within the frame, since the clicks take their coordinates from the frame and not from the
  // whole page.
  const top = await page.locator('body').evaluate(() => document.querySelector('.marks')!.getBoundingClientRect().top)
  const [across, down] = [x + width * 0.3, top + height * 0.92]
  expect(await touch([across, down], [across, down - 35])).toBe(1)
  const cancel = page.getByRole('button', { name: '取消' })
  // A trial makes all the checks of a click but doesn't press, so the button is in place and can
  // be hit when its middle is measured.
  await cancel.click({ trial: true })
  const middle = await cancel.evaluate((button) => {
    const area = button.getBoundingClientRect()
    return [area.left + area.width / 2, area.top + area.height / 2] as [number, number]
  })
  // Neither of two quick taps on "取消" may leave a mark on the plan beneath it.
  expect(await touch(middle, middle)).toBe(-1)
  expect(await touch([across, down], [across + 40, down - 5])).toBe(1)
  await cancel.click()

  // Near its edge, the zoomed plan moves to make room for the buttons beside the point.
  await pinch(
    phone,
    [
      { x: 180, y },
      { x: 210, y },
    ],
    [
      { x: 40, y },
      { x: 350, y },
    ],
  )
  await waitForStillBox(page)
  const edge = await page.locator('.plan-picture').evaluate((room) => room.getBoundingClientRect().top + 6)
  // The plan may shift between the taps, so the second can fall on another part of it. The 0 means
  // that the mark stays where the first tap set it.
  expect(await touch([380, edge], [380, edge])).toBe(0)
  // Had the second tap pressed the button that begins a pile, another page would be in front.
  await phone.inFront('#/pileFoundation?')
  await phone.close()
})
