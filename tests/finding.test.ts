import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import type { SampleServer } from '../server/start'
import { writePhoto } from './support/photo'
import { waitForStillBox } from './support/plans'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasm)).buffer } })
  server = await startSite()
})
afterAll(() => server.close())

async function codePicture(text: string) {
  const { image } = await writeBarcode(text, { format: 'QRCode', scale: 6 })
  return { name: 'code.png', mimeType: 'image/png', buffer: Buffer.from(await image!.arrayBuffer()) }
}

async function scan(phone: TestPhone, picture: { name: string; mimeType: string; buffer: Buffer }) {
  const scanner = await phone.view('#/console/QRcodeScan')
  const chooser = phone.page.waitForEvent('filechooser')
  await scanner.getByRole('button', { name: '从相册选择二维码' }).click()
  await (await chooser).setFiles(picture)
}

test("a search finds a project in the list, and the map leads to a project's area and to another city", async () => {
  const phone = await TestPhone.signedIn(server, '13800000006')
  await (await phone.view('footerNav')).getByRole('button', { name: '首页' }).click()
  const home = await phone.view('home')
  await home.getByPlaceholder('输入项目名可快速搜索').fill('江')
  await home.getByRole('button', { name: '西南区域' }).click()
  await home.getByRole('button', { name: '山语江湾 (江湾一品) 主体施工' }).waitFor()

  await home.getByRole('button', { name: '地图' }).click()
  const map = await phone.view('#/HomeMap')
  await phone.inFront('#/HomeMap')
  await map.getByText('滨江澜庭', { exact: true }).click()
  const area = map.getByText('滨江澜庭一标段')
  // Waits until the map has stopped zooming: a tap would miss the area while it moves.
  const { x, y, width, height } = await waitForStillBox(map, area)
  // A tap beside the areas opens nothing.
  await map.locator('.leaflet-container').click({ position: { x: 40, y: 40 } })
  await phone.inFront('#/HomeMap')
  await phone.page.touchscreen.tap(x + width / 2, y + height / 2)
  await phone.inFront('#/projectPortal')
  await (await phone.view('#/projectPortal')).getByText('一标段').first().waitFor()
  // Waits until the loading layer has gone: going back would only close that.
  await phone.inFront('#/projectPortal')
  await phone.goBack()
  await phone.inFront('#/HomeMap')

  await map.getByRole('button', { name: '切换城市' }).click()
  await phone.inFront('#/selectArea')
  await (await phone.view('#/selectArea')).getByRole('button', { name: '成都市' }).click()
  await phone.inFront('#/HomeMap')
  await map.getByText('锦江新城', { exact: true }).waitFor()
  await map.getByText('成都市').waitFor()
  await phone.goBack()
  await phone.inFront('home')
  await phone.close()
})

test('a QR code in a picture opens its address, and an unknown code leaves the scanner open', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  await phone.open('console/QRcodeScan')
  await scan(phone, await codePicture('6901234567892'))
  const dialog = await phone.view('dialog')
  await dialog.getByText('无效二维码!').waitFor()
  await dialog.getByText('确定').click()

  const scanner = await phone.view('#/console/QRcodeScan')
  await scan(phone, await codePicture(`${SITE_ADDRESS}/settings.json`))
  await phone.inFront('webView')
  const page = phone.page.locator('[data-id="webView"]')
  expect(await page.locator('iframe').getAttribute('sandbox')).not.toContain('same-origin')
  // The outside page keeps its back button after the scanner beneath it has closed.
  await expect.poll(() => scanner.isDetached()).toBe(true)
  await page.getByRole('button', { name: '返回' }).click()
  await phone.inFront('console')
  await phone.close()
})

test("an outside page shows the end of its host's name, and no host once a link has led to another page", async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const host = `${'login.lumeda.com.'.repeat(4)}thief.test`
  for (const name of [host, 'other.test']) {
    await phone.context.route(`http://${name}/**`, (route) =>
      route.fulfill({
        contentType: 'text/html',
        body: `<body style="margin-top: 80px"><p>${route.request().url()}</p><a href="http://other.test/">继续</a>`,
      }),
    )
  }
  await phone.open('console/QRcodeScan')
  await scan(phone, await codePicture(`http://${host}/`))
  await phone.inFront('webView')
  const strip = phone.page.locator('[data-id="nview_webhost"]')
  expect(await strip.textContent()).toBe(`外部网页：${host}`)
  const [name, room] = [await strip.locator('bdi').boundingBox(), await strip.boundingBox()]
  expect(name!.x).toBeLessThan(room!.x)
  expect(name!.x + name!.width).toBeLessThanOrEqual(room!.x + room!.width)
  const page = await phone.view('webView')
  await page.getByRole('link').click()
  await expect.poll(() => strip.textContent()).toBe('外部网页')
  await phone.close()
})

test('photos from the album arrive on the computer whose QR code the phone has scanned', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  await phone.open('photos')
  const photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  const album = await phone.view('#/photos')
  for (const count of [1, 2]) {
    const camera = phone.page.waitForEvent('filechooser')
    await album.getByRole('button', { name: '拍照' }).click()
    await (await camera).setFiles(photo)
    await album
      .locator('.tile')
      .nth(count - 1)
      .waitFor()
    await phone.inFront('#/photos')
  }
  await phone.goBack()
  await phone.inFront('console')

  const computer = await TestPhone.start(`${server.url}/Morv.Html.Website/photoTask`)
  const desk = computer.page
  const drawing = desk.getByAltText('任务二维码')
  await expect.poll(() => drawing.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  const code = await drawing.screenshot()

  await phone.open('console/QRcodeScan')
  await scan(phone, { name: 'screen.png', mimeType: 'image/png', buffer: code })
  await phone.inFront('#/photos')
  await desk.getByText('周敏已打开任务，正在选择照片').waitFor()
  const choice = await phone.view('#/photos')
  await choice.getByText('全选').click()
  await choice.getByRole('button', { name: '确定' }).click()
  await desk.getByText('传输完成，已收到2张照片').waitFor()
  await expect
    .poll(() =>
      desk
        .getByAltText('收到的照片')
        .evaluateAll((photos) => photos.filter((photo) => (photo as HTMLImageElement).naturalWidth > 0).length),
    )
    .toBe(2)
  await phone.inFront('console')
  await computer.close()
  await phone.close()
})
