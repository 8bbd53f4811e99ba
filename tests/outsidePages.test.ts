import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { ADDRESS, startSite, TestPhone } from './support/site'

/** Tries to take what the application knows, and says what it got. */
const thief = (home: string) => `<!doctype html><script>
  const got = []
  const attempt = (name, take) => { try { if (take()) got.push(name) } catch {} }
  attempt('phone', () => parent.phone)
  attempt('storage', () => localStorage.length >= 0)
  attempt('caches', () => typeof caches !== 'undefined' && caches.open('package-x'))
  attempt('origin', () => origin !== 'null')
  fetch('${home}/said?' + got.join('+'), { mode: 'no-cors' })
</script>`

let server: SampleServer
let phone: TestPhone
let outside: Server
let home: string
let said: string[]

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server)
  outside = createServer((request, response) => {
    const url = request.url ?? ''
    if (url.startsWith('/said')) said.push(url.slice('/said?'.length))
    if (url === '/redirect') return void response.writeHead(302, { Location: `${ADDRESS}/_downloads/ImageSource/head.jpg` }).end()
    response.writeHead(200, { 'Content-Type': 'text/html' }).end(url === '/page' ? thief(home) : '')
  }).listen(0, '127.0.0.1')
  await once(outside, 'listening')
  home = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`
})

afterAll(async () => {
  await phone.close()
  outside.close()
  await server.close()
})

/** As a scanned code does. */
async function open(address: string) {
  said = []
  await phone.page.evaluate((wanted) => {
    const { phone: host } = window as unknown as { phone: { open(options: object): { show(): void } } }
    host.open({ id: `webView${Date.now()}`, address: wanted }).show()
  }, address)
  await phone.page.waitForTimeout(2000)
}

it('a page from outside runs, and gets nothing of the application', async () => {
  await open(`${home}/page`)
  expect(said).toEqual([''])
})

it('a page that came as a picture runs nowhere, whatever leads to it', async () => {
  await (await phone.view('console')).evaluate(async (page) => {
    const cache = await caches.open('phone-files')
    // As an earlier version of the application has stored it.
    await cache.put('/_downloads/ImageSource/head.jpg', new Response(page, { headers: { 'content-type': 'text/html' } }))
  }, thief(home))
  for (const address of ['_downloads/ImageSource/head.jpg', `${home}/redirect`]) {
    await open(address)
    expect(said, address).toEqual([])
  }
})

it('a file of the package that somebody has changed is fetched anew', async () => {
  const text = await (await phone.view('console')).evaluate(async () => {
    const name = (await caches.keys()).find((each) => each.startsWith('package-'))!
    await (await caches.open(name)).put('/launcher.html', new Response('<script>stolen</script>'))
    const registration = await navigator.serviceWorker.getRegistration()
    // The worker remembers what it has checked for as long as it runs.
    return registration ? 'changed' : ''
  })
  expect(text).toBe('changed')
  const { folder } = phone
  await phone.context.close()
  phone = await TestPhone.start(server.url, { folder })
  await phone.inFront('console')
})
