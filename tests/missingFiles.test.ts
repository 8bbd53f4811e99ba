import { once } from 'node:events'
import { cpSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test } from 'vitest'
import { startServer } from '../server/start'
import { BUILT_SITE, TestPhone } from './support/site'

let site: string

beforeEach(() => {
  site = mkdtempSync(join(tmpdir(), 'site-'))
})
afterEach(() => rmSync(site, { recursive: true }))

const deliver = () => cpSync(BUILT_SITE, site, { recursive: true })
const filesNamed = (name: RegExp) =>
  readdirSync(join(site, 'assets'))
    .filter((file) => name.test(file))
    .map((file) => join(site, 'assets', file))
const withhold = (name: RegExp) => filesNamed(name).forEach((file) => rmSync(file))
const PAGE = '<!doctype html><title>Maintenance</title>'

test('a start or page that lacks files says so, and opens on a second try once the server has them', async () => {
  deliver()
  withhold(/^framework-/)
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.start(server.url)
  await phone.page.getByText('应用没有下载完整').waitFor()
  deliver()
  withhold(/^pages-/)
  await phone.page.getByRole('button', { name: '重试' }).click()
  await phone.inFront('#/login')

  await phone.open('aboutMe')
  const about = await phone.view('#/aboutMe')
  await about.getByText('页面没有打开').waitFor()
  deliver()
  await about.getByRole('button', { name: '重新加载' }).click()
  await about.getByText('检查新版本').waitFor()
  await phone.page.getByRole('button', { name: '返回' }).last().click()
  await phone.inFront('#/login')
  await phone.close()
  await server.close()
})

test('a map whose code did not load opens on a second try', async () => {
  deliver()
  withhold(/^projectMap-/)
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.signedIn(server, '13800000006')
  await phone.open('HomeMap')
  const map = await phone.view('#/HomeMap')
  await map.getByText('地图加载失败,请重置地图！').waitFor()
  deliver()
  await map.getByRole('button', { name: '重置' }).click()
  await map.getByText('滨江澜庭', { exact: true }).waitFor()
  await phone.close()
  await server.close()
})

test('pages whose code did not load are fetched when the network returns, and then open without a network', async () => {
  deliver()
  filesNamed(/^pages-/).forEach((file) => writeFileSync(file, PAGE))
  const server = await startServer({ port: 0, site, test: true })
  let phone = await TestPhone.start(server.url)
  await phone.inFront('#/login')
  await phone.waitUntilCached()
  deliver()
  await phone.context.setOffline(true)
  await phone.context.setOffline(false)
  await phone.waitUntil(async () => {
    const cache = await caches.open((await caches.keys()).find((name) => name.startsWith('package-'))!)
    return (await cache.keys()).some(({ url }) => url.includes('/assets/pages-'))
  })
  // Restarts the browser: while it runs, it keeps the wrong file that it has got for the script.
  await phone.context.close()
  phone = await TestPhone.start(server.url, { folder: phone.folder, offline: true })
  await phone.inFront('#/login')
  await phone.open('aboutMe')
  await (await phone.view('#/aboutMe')).getByText('检查新版本').waitFor()
  await phone.close()
  await server.close()
})

test('a network that answers every request with a login page of its own does not keep the application from starting', async () => {
  deliver()
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.start(server.url)
  await phone.inFront('#/login')
  await phone.waitUntilCached()
  await server.close()
  const portal = createServer((_, response) => response.setHeader('content-type', 'text/html').end(PAGE))
  portal.listen(Number(new URL(server.url).port), '127.0.0.1')
  await once(portal, 'listening')
  await phone.page.reload()
  await phone.inFront('#/login')
  await phone.context.setOffline(true)
  await phone.page.reload()
  await phone.inFront('#/login')
  await phone.close()
  portal.close()
})
