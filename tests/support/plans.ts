import type { Frame } from 'playwright-core'
import { expect } from 'vitest'
import type { TestPhone } from './site'

/**
 * Waits until a plan or map stands still and no loading layer covers it. Returns the box of `layer`, which is the layer
 * of marks by default.
 */
export async function waitForStillBox(page: Frame, layer = page.locator('.marks')) {
  let last: string | null = null
  await expect
    .poll(
      async () => {
        const before = last
        const place = await layer.boundingBox()
        last = place && JSON.stringify(place)
        return last && last === before
      },
      { interval: 200 },
    )
    .toBe(true)
  await page.page().waitForFunction(() => !document.querySelector('[data-id^="loading_webview"]'))
  return (await layer.boundingBox())!
}

/** Puts two fingers on the screen one after the other, moves them to other points, and lifts them. */
export async function pinch(phone: TestPhone, from: { x: number; y: number }[], to: { x: number; y: number }[]) {
  const session = await phone.context.newCDPSession(phone.page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints.map((point, id) => ({ ...point, id })) })
  for (const count of from.keys()) await send('touchStart', from.slice(0, count + 1))
  await send('touchMove', to)
  await send('touchEnd', [])
}
