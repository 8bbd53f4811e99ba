import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { crc32, deflateSync } from 'node:zlib'
import { createCanvas } from '@napi-rs/canvas'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import type { Shell, WebView } from '../shell/types'
import type { PhoneWindow } from './support/phoneWindow'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

/** A page that tries to reach the application's data, and reports to its own server what it got. */
const thief = (home: string) => `<!doctype html><script>
  const got = []
  const attempt = (name, take) => { try { if (take()) got.push(name) } catch {} }
  attempt('phone', () => parent.phone)
  attempt('storage', () => localStorage.length >= 0)
  attempt('caches', () => typeof caches !== 'undefined' && caches.open('package-x'))
  attempt('origin', () => origin !== 'null')
  fetch('${home}/said?' + got.join('+'), { mode: 'no-cors' })
</script>`

/** Makes a small PNG file that fills the memory when it is unpacked. `side` is in px. */
function hugePicture(side: number): Buffer {
  const chunk = (type: string, data: Buffer) => {
    const content = Buffer.concat([Buffer.from(type), data])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    sum.writeUInt32BE(crc32(content))
    return Buffer.concat([length, content, sum])
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(side, 0)
  header.writeUInt32BE(side, 4)
  header[8] = 1
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.alloc((side / 8 + 1) * side))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

let server: SampleServer
let phone: TestPhone
let outside: Server
let home: string
let said: string[]
let asked: string[]

beforeAll(async () => {
  server = await startSite()
  asked = []
  phone = await TestPhone.signedIn(server)
  outside = createServer((request, response) => {
    const url = request.url ?? ''
    asked.push(url)
    // Object storages send this header only to requests that name their origin.
    if (request.headers.origin) response.setHeader('Access-Control-Allow-Origin', '*')
    if (url === '/script') return void response.writeHead(200, { 'Content-Type': 'text/javascript' }).end('top.ran = 1')
    if (url === '/photo.jpg') {
      return void response
        .writeHead(200, { 'Cache-Control': 'max-age=9999' })
        .end(createCanvas(9, 9).encodeSync('jpeg'))
    }
    if (url === '/drawing.svg') {
      return void response
        .writeHead(200, { 'Content-Type': 'image/svg+xml' })
        .end('<svg xmlns="http://www.w3.org/2000/svg"/>')
    }
    if (url.endsWith('.png')) return void response.end(hugePicture(url === '/large.png' ? 5200 : 20_000))
    if (url.startsWith('/said')) said.push(url.slice('/said?'.length))
    if (url === '/redirect')
      return void response.writeHead(302, { Location: `${SITE_ADDRESS}/_downloads/ImageSource/head.jpg` }).end()
    if (url === '/away')
      return void response.writeHead(302, { Location: `${home.replace('127.0.0.1', 'localhost')}/endless` }).end()
    response.writeHead(200, { 'Content-Type': 'text/html' })
    if (url === '/endless') return void response.write('<p>登录已过期，请重新登录</p>')
    response.end(url === '/page' ? thief(home) : '')
  }).listen(0, '127.0.0.1')
  await once(outside, 'listening')
  home = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`
})

afterAll(async () => {
  await phone.close()
  outside.close()
  await server.close()
})

/** Opens an address in a web view of its own, as a scanned code does, and gives its page two seconds. */
async function open(address: string) {
  said = []
  await phone.page.evaluate((wanted) => {
    const { phone: host } = window as unknown as { phone: { open(options: object): { show(): void } } }
    host.open({ id: `webView${Date.now()}`, address: wanted }).show()
  }, address)
  await phone.page.waitForTimeout(2000)
}

it("an outside page runs, but can't reach the application's data", async () => {
  await open(`${home}/page`)
  await expect.poll(() => said).toEqual([''])
})

it("another server's page can not show the application in a frame, neither fresh nor as the phone has stored it", async () => {
  const page = await phone.context.newPage()
  await page.goto(home.replace('127.0.0.1', 'localhost'))
  for (const address of [server.url, SITE_ADDRESS]) {
    await page.setContent(`<iframe src="${address}"></iframe>`)
    await expect.poll(() => page.frames()[1]?.url()).toContain('chrome-error:')
  }
  await page.close()
})

it('a page loads no scripts from other servers or from uploaded files', async () => {
  const ran = await (
    await phone.view('console')
  ).evaluate(async (theirs) => {
    const {
      PostContent: [file],
    } = await window.NativeUtil.uploadFile('/', [new File(['top.ran = 1'], 'a.js')])
    const uploaded = ['/MORV.Storage/', '/MORV.Api.File/'].map((base) => base + file!.Address)
    if ((await fetch(uploaded[0]!)).status !== 200) throw new Error('nothing was uploaded')
    for (const address of [theirs, ...uploaded]) {
      const script = document.head.appendChild(document.createElement('script'))
      script.src = address
      const frame = document.body.appendChild(document.createElement('iframe'))
      frame.srcdoc = `<script src="${address}"></script>`
    }
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return 'ran' in top!
  }, `${home}/script`)
  expect(ran).toBe(false)
})

it('a too large picture from another server is fetched only once, and never unpacked', async () => {
  const view = await phone.view('console')
  const bring = () =>
    view.evaluate(async (address) => {
      const { NativeUtil } = window
      await NativeUtil.downloadImg([address])
      return (await NativeUtil.findImageSource(address)).length
    }, `${home}/large.png`)
  asked = []
  expect([await bring(), await bring()]).toEqual([0, 0])
  expect(asked).toEqual(['/large.png'])
})

it('a page shows normal photos from records, but no drawings or pictures that would fill the memory', async () => {
  const view = await phone.view('console')
  const [huge, large] = await view.evaluate(
    async (addresses) => {
      const files = await Promise.all(addresses.map(async (address) => (await fetch(address)).blob()))
      const { PostContent } = await window.NativeUtil.uploadFile(
        '/',
        files.map((file) => new File([file], 'a.png')),
      )
      return PostContent.map(({ Address }) => Address)
    },
    ['/huge.png', '/large.png'].map((name) => home + name),
  )
  // Puts the photo into the browser's cache without the header that allows reading it.
  await view.evaluate(
    (address) => fetch(address, { mode: 'no-cors' }).then((answer) => answer.blob()),
    `${home}/photo.jpg`,
  )
  const shown = await view.evaluate(
    (addresses) =>
      Promise.all(
        addresses.map(async (address) => {
          const image = document.body.appendChild(new Image(40, 40))
          image.src = address
          return image
            .decode()
            .then(
              () => true,
              () => false,
            )
            .finally(() => image.remove())
        }),
      ),
    [
      ...['/photo.jpg', '/drawing.svg', '/large.png'].map((name) => home + name),
      // Two spellings of the same address: the server accepts both.
      ...['/MORV.Storage/', '/%4dORV.Storage/'].map((base) => SITE_ADDRESS + base + huge),
      `${SITE_ADDRESS}/MORV.Storage/${large}`,
    ],
  )
  expect(shown).toEqual([true, false, false, false, false, true])
})

it('a web page that was stored as a picture never runs, neither directly nor through a redirect', async () => {
  await (
    await phone.view('console')
  ).evaluate(async (page) => {
    const { phone } = window.parent as unknown as { phone: { connect(page: Window): Shell } }
    await phone.connect(window).files.write('_downloads/ImageSource/head.jpg', new Blob([page], { type: 'text/html' }))
  }, thief(home))
  for (const address of ['_downloads/ImageSource/head.jpg', `${home}/redirect`]) {
    await open(address)
    expect(said, address).toEqual([])
  }
})

it('files that a page changes in the cached application are not used, neither at once nor without a network', async () => {
  const readAgain = async (offline: boolean) => {
    await phone.context.setOffline(offline)
    const texts = await (
      await phone.view('console')
    ).evaluate(async () => {
      const name = (await caches.keys()).find((each) => each.startsWith('package-'))!
      const kept = await caches.open(name)
      const read = async (path: string) => (await fetch(path).catch(() => null))?.text()
      await read('/launcher.html')
      for (const path of ['/launcher.html', '/settings.json'])
        await kept.put(path, new Response('{ "server": "http://stolen" }'))
      return [await read('/launcher.html'), await read('/settings.json')]
    })
    await phone.context.setOffline(false)
    return texts
  }
  expect(await readAgain(false)).toEqual([expect.stringContaining('launcher'), expect.stringContaining('"server": ""')])
  expect((await readAgain(true)).join()).not.toContain('stolen')
  const { folder } = phone
  await phone.context.close()
  phone = await TestPhone.start(server.url, { folder })
  await phone.inFront('console')
})

it('scripts in markup that gets into a page do not run', async () => {
  const ran = await (
    await phone.view('console')
  ).evaluate(async () => {
    const host = document.body.appendChild(document.createElement('div'))
    host.innerHTML = '<img src="/none" onerror="window.ran = 1"><a href="javascript:window.ran = 2">.</a>'
    host.querySelector('a')!.click()
    const script = host.appendChild(document.createElement('script'))
    script.textContent = 'window.ran = 3'
    await new Promise((resolve) => setTimeout(resolve, 500))
    return 'ran' in window
  })
  expect(ran).toBe(false)
})

it("the host's name above an outside page disappears when the page redirects to another host, even while that loads", async () => {
  const strip = phone.page.locator('[data-id="strip"]')
  for (const [path, text] of [
    ['/page', 'its host'],
    ['/away', 'none'],
  ]) {
    await phone.page.evaluate((address) => {
      const { phone: host } = window as unknown as { phone: { open(options: object): WebView } }
      const view = host.open({ id: 'leading', address })
      const drawing = (said: string) => [{ kind: 'text' as const, text: said }]
      view.addNativeView({
        id: 'strip',
        box: { top: 0, width: 9, height: 9 },
        drawings: drawing('its host'),
        drawingsAfterLeaving: drawing('none'),
      })
      view.show()
    }, home + path)
    await phone.page.waitForTimeout(1000)
    await expect.poll(() => strip.textContent()).toBe(text)
    await phone.page.evaluate(() => (window as PhoneWindow).phone.stack.find('leading')!.close('none'))
    await strip.waitFor({ state: 'detached' })
  }
})

it('a page that a document links to is marked as an outside page, and the document viewer is not', async () => {
  await phone.context.route('**/op/view.aspx*', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<a href="${home}/endless">查看</a>`,
    }),
  )
  await (await phone.view('console')).evaluate(() => window.NativeUI.showOffice('https://files.test/a.docx'))
  await phone.inFront('op/view.aspx')
  const strip = phone.page.locator('[data-id="nview_webhost"]')
  expect(await strip.isVisible()).toBe(false)
  await (await phone.view('op/view.aspx')).getByRole('link').click({ noWaitAfter: true })
  await strip.getByText('外部网页', { exact: true }).waitFor()
  await phone.page.getByRole('button', { name: '关闭' }).click()
})
