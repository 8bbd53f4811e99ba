import { createHash } from 'node:crypto'
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startServer } from '../server/start'
import { SITE_ADDRESS, BUILT_SITE, TestPhone } from './support/site'

function edit(file: string, text: RegExp, replacement: string) {
  writeFileSync(file, readFileSync(file, 'utf8').replace(text, replacement))
}

function publishNext(site: string) {
  edit(join(site, 'index.html'), /<title>.*?</, '<title>Next<')
  const hash = createHash('sha256')
    .update(readFileSync(join(site, 'index.html')))
    .digest('base64')
  edit(join(site, 'sw.js'), /"\/index.html":".*?"/, `"/index.html":"${hash}"`)
  edit(join(site, 'sw.js'), /const VERSION = ".*?"/, 'const VERSION = "next"')
}

/** Makes the phone look for a new build. Returns whether one was fetched completely and waits for the next start. */
const fetchNext = ({ page }: TestPhone) =>
  page.evaluate(async () => {
    const registration = (await navigator.serviceWorker.getRegistration())!
    await registration.update()
    while (registration.installing) await new Promise((resolve) => setTimeout(resolve, 50))
    return registration.waiting !== null
  })

/** Starts a phone with the current build, from a copy of the site that the test can change. */
async function install() {
  const site = mkdtempSync(join(tmpdir(), 'site-'))
  cpSync(BUILT_SITE, site, { recursive: true })
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.start(server.url)
  await phone.inFront('#/login')
  return {
    site,
    server,
    phone,
    async end() {
      await phone.close()
      await server.close()
      rmSync(site, { recursive: true })
    },
  }
}

test('a new build is fetched while the old one runs, and replaces it at the next start, even without a network', async () => {
  const { site, server, phone } = await install()

  publishNext(site)
  await phone.page.reload()
  await phone.inFront('#/login')
  expect(await phone.page.title()).toBe('Lumeda')
  await phone.waitUntil(async () => Boolean((await navigator.serviceWorker.getRegistration())?.waiting))
  // Clears the browser's own cache: it holds nothing of a real new build, whose files have other names.
  await (await phone.context.newCDPSession(phone.page)).send('Network.clearBrowserCache')
  // Acts as if an even newer build were being fetched: its cache must not be deleted.
  await phone.page.evaluate(() => caches.open('package-newest'))

  await phone.context.close()
  await server.close()
  const next = await TestPhone.start(server.url, { folder: phone.folder, offline: true })
  await next.inFront('#/login')
  expect(await next.page.title()).toBe('Next')
  const packages = (await next.page.evaluate(() => caches.keys())).filter((name) => name.startsWith('package-'))
  expect(packages).toEqual(['package-next', 'package-newest'])
  await next.open('aboutMe')
  await (await next.view('#/aboutMe')).getByText('检查新版本').waitFor()
  await next.close()
  rmSync(site, { recursive: true })
})

test('a user who checks for a new version gets it at once', async () => {
  const { site, phone, end } = await install()
  await phone.open('aboutMe')
  const about = await phone.view('#/aboutMe')
  await about.getByText('检查新版本').click()
  await phone.waitForToast('已经是最新版本')

  publishNext(site)
  await about.evaluate(() => {
    const offer = { ANDROID: { lastVersionStr: '99.0', pagePath: 'index.html' } }
    window.fetch = () => Promise.resolve(Response.json(offer))
  })
  await about.getByText('检查新版本').click()
  await phone.page.waitForFunction(() => document.title === 'Next')
  await phone.inFront('#/login')
  await end()
})

test('a new build is not installed before the server has all of its files', async () => {
  const { site, phone, end } = await install()

  publishNext(site)
  const code = 'export {}'
  const hash = createHash('sha256').update(code).digest('base64')
  edit(join(site, 'sw.js'), /const HASHES = \{/, `$&"/assets/next.js":"${hash}",`)
  edit(join(site, 'sw.js'), /const REST = \[/, '$&"/assets/next.js",')
  expect(await fetchNext(phone)).toBe(false)
  // Some servers respond with the start page instead of a missing file.
  const missing = '**/assets/next.js'
  await phone.context.route(missing, (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>Start</title>' }),
  )
  expect(await fetchNext(phone)).toBe(false)
  await phone.context.unroute(missing)
  writeFileSync(join(site, 'assets/next.js'), code)
  expect(await fetchNext(phone)).toBe(true)
  await end()
})

test('a new build that does not fit on the phone leaves none of its files there', async () => {
  const { site, phone, end } = await install()
  await phone.waitUntilCached()
  const usage = () => phone.page.evaluate(async () => (await navigator.storage.estimate()).usage!)
  const before = await usage()
  // Leaves a part of the build on the phone, as an interrupted download does.
  await phone.page.evaluate(async () => {
    await (await caches.open('package-next')).put('/index.html', new Response(new Uint8Array(2_000_000)))
  })
  const session = await phone.context.newCDPSession(phone.page)
  await session.send('Storage.overrideQuotaForOrigin', { origin: SITE_ADDRESS, quotaSize: before + 7_000_000 })
  publishNext(site)
  expect(await fetchNext(phone)).toBe(false)
  expect((await usage()) - before).toBeLessThan(1_000_000)
  await end()
})
