import { once } from 'node:events'
import { cpSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test } from 'vitest'
import { startServer } from '../server/start'
import { SITE, TestPhone } from './support/site'

let site: string

beforeEach(() => {
  site = mkdtempSync(join(tmpdir(), 'site-'))
})
afterEach(() => rmSync(site, { recursive: true }))

const deliver = () => cpSync(SITE, site, { recursive: true })
const filesNamed = (name: RegExp) =>
  readdirSync(join(site, 'assets'))
    .filter((file) => name.test(file))
    .map((file) => join(site, 'assets', file))
const withhold = (name: RegExp) => filesNamed(name).forEach((file) => rmSync(file))
const PAGE = '<!doctype html><title>Maintenance</title>'

test('what a bad network has withheld is named, and comes when it is asked for again', async () => {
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

test('the map comes when it is asked for again', async () => {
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

test('pages that nobody has opened yet come with the next network, and open without one', async () => {
  deliver()
  filesNamed(/^pages-/).forEach((file) => writeFileSync(file, PAGE))
  const server = await startServer({ port: 0, site, test: true })
  let phone = await TestPhone.start(server.url)
  await phone.inFront('#/login')
  await phone.packageKept()
  deliver()
  await phone.context.setOffline(true)
  await phone.context.setOffline(false)
  await phone.until(async () => {
    const cache = await caches.open((await caches.keys()).find((name) => name.startsWith('package-'))!)
    return (await cache.keys()).some(({ url }) => url.includes('/assets/pages-'))
  })
  // A page that came in the place of a script stays with the browser as long as it runs.
  await phone.context.close()
  phone = await TestPhone.start(server.url, { folder: phone.folder, offline: true })
  await phone.inFront('#/login')
  await phone.open('aboutMe')
  await (await phone.view('#/aboutMe')).getByText('检查新版本').waitFor()
  await phone.close()
  await server.close()
})

test('a page that a network shows in the place of the settings keeps nobody out', async () => {
  deliver()
  const server = await startServer({ port: 0, site, test: true })
  const phone = await TestPhone.start(server.url)
  await phone.inFront('#/login')
  await phone.packageKept()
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
