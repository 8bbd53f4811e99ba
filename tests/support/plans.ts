import type { Frame } from 'playwright-core'
import { expect } from 'vitest'
import type { TestPhone } from './site'

/**
 * Where it lies, by default the layer of marks, once the plan or map has found its size and stands still, and no waiting
 * layer would take a touch.
 */
export async function restingPlace(page: Frame, layer = page.locator('.marks')) {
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

/** Two fingers that come one after the other, move apart and leave. */
export async function pinch(phone: TestPhone, from: { x: number; y: number }[], to: { x: number; y: number }[]) {
  const session = await phone.context.newCDPSession(phone.page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints.map((point, id) => ({ ...point, id })) })
  for (const count of from.keys()) await send('touchStart', from.slice(0, count + 1))
  await send('touchMove', to)
  await send('touchEnd', [])
}
