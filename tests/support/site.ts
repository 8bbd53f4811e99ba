import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { type BrowserContext, chromium, type Frame, type Locator, type Page } from 'playwright-core'
import { type SampleServer, samplePassword, startServer } from '../../server/start'
import type { Phone } from '../../shell/host/phone'
import type { Settings } from '../../shell/types'
import { copyOf, samplesOf } from './copies'
import { inOtherForms } from './otherForms'
import { PATIENCE } from './patience'
import type { PhoneWindow, StartingWindow } from './phoneWindow'

export const SITE = process.env.SITE ?? join(import.meta.dirname, '../../dist')

/**
 * What a phone stores belongs to the address of its site. Every test has a server of its own, on a port of its own; all
 * phones see it at this address, so that a phone can be copied from one test to the other.
 */
export const ADDRESS = 'http://localhost:4711'

const CHROMIUM = ['/usr/bin/chromium-headless-shell', '/usr/bin/chromium'].find(existsSync)

/** ms after which a tap on the same spot no longer counts as the second one of a hasty finger. */
const LOOKED_AT = 300

/** ms after which a toast was about something else. */
const REMEMBERED = 15_000

function recordToasts() {
  if (window !== top) return
  const toasts: StartingWindow['toasts'] = []
  Object.assign(window, { toasts })
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof HTMLElement && node.className === 'phone-toast')
        toasts.push({ said: node.textContent, at: Date.now() })
    }
  }).observe(document, { childList: true, subtree: true })
}

/**
 * A busy machine taps long after it has looked, and a notification may have come between: the tap goes to what it was
 * meant for. A test that taps notifications takes this back.
 */
function tapThroughNotifications() {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('.phone-banner { pointer-events: none !important }')
  document.adoptedStyleSheets.push(sheet)
}

export interface PhoneOptions {
  /** Where the browser keeps what the phone stores; the same folder again is the same phone. */
  folder?: string
  viewport?: { width: number; height: number }
  /** It starts without a network. */
  offline?: boolean
}

/** Those that nobody has closed. */
export const openPhones = new Set<TestPhone>()

/** A browser on the size of a phone, with storage of its own. */
export class TestPhone {
  private readonly heard: string[] = []

  private constructor(
    readonly context: BrowserContext,
    readonly page: Page,
    readonly folder: string,
  ) {
    context.on('console', (message) => this.hear(`${message.type()}: ${message.text()}`))
    context.on('weberror', (error) => this.hear(String(error.error().stack)))
    context.on('requestfailed', (request) => this.hear(`${request.failure()?.errorText} ${request.url()}`))
    openPhones.add(this)
    context.on('close', () => openPhones.delete(this))
  }

  private hear = (text: string) => void this.heard.push(`${new Date().toISOString()} ${text}`)

  static async start(url: string, { folder, viewport = { width: 390, height: 844 }, offline }: PhoneOptions = {}) {
    const home = folder ?? mkdtempSync(join(tmpdir(), 'phone-'))
    const { port, pathname } = new URL(url)
    const context = await chromium.launchPersistentContext(home, {
      executablePath: process.env.CHROMIUM ?? CHROMIUM,
      viewport,
      offline,
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
      userAgent: 'Mozilla/5.0 (Linux; Android 15; Site 5) AppleWebKit/537.36 Chrome/150.0 Mobile Safari/537.36',
      args: [
        `--host-resolver-rules=MAP ${new URL(ADDRESS).host} 127.0.0.1:${port}`,
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--no-first-run',
        // In a test's short life fast machine code costs more than it saves.
        ...(process.env.VITEST
          ? ['--js-flags=--no-maglev --no-opt --no-sparkplug --liftoff-only --single-threaded-gc']
          : []),
      ],
    })
    context.setDefaultTimeout(PATIENCE)
    // A script run by tsx hands the page functions that call this helper of the compiler's.
    await context.addInitScript('globalThis.__name ??= (value) => value')
    await context.addInitScript(recordToasts)
    await context.addInitScript(tapThroughNotifications)
    const page = context.pages()[0] ?? (await context.newPage())
    await page.goto(ADDRESS + pathname)
    return new TestPhone(context, page, home)
  }

  /** The phone of somebody who has signed in and synchronised before, with the workbench in front. */
  static async signedIn(server: SampleServer, number = '13800000001', options: PhoneOptions = {}) {
    const folder = options.folder ?? mkdtempSync(join(tmpdir(), 'phone-'))
    const isKnown = copied.has(server) && copyOf(number, folder)
    const phone = await TestPhone.start(server.url, { ...options, folder })
    if (!isKnown) await phone.signIn(number, samplePassword)
    await phone.inFront('console')
    // The browser's back button reaches only pages that somebody has touched.
    await (await phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
    return phone
  }

  /** The page of a web view, by the view's id or by a part of its address ("#/login"). */
  async view(named: string): Promise<Frame> {
    const handle = await this.page.waitForFunction((name) => {
      const { phone } = window as StartingWindow
      const view = phone?.stack?.views.findLast(({ id, address }) => id === name || address.includes(name))
      return view && document.querySelector(`[data-id="${CSS.escape(view.id)}"] > iframe`)
    }, named)
    const frame = await handle.asElement()!.contentFrame()
    if (!frame) throw new Error(`${named} has no page`)
    return frame
  }

  async signIn(number: string, password: string) {
    const login = await this.view('#/login')
    await login.getByPlaceholder('请输入账号').fill(number)
    await login.getByPlaceholder('请输入密码').fill(password)
    await login.getByRole('button', { name: '登录' }).click()
  }

  /** Opens a page from the one in front, as a tap does. Some pages begin with a question. */
  async open(route: string, ...comes: string[]) {
    await this.page.waitForFunction((target) => {
      const { NativeUtil } = (window as PhoneWindow).phone.stack.front()!.frame.contentWindow as Partial<Window>
      // A layer that covers the page until its answer is there takes no tap.
      NativeUtil?.showPreload(NativeUtil.getPreload(), target, true)
      return Boolean(NativeUtil)
    }, route)
    await this.inFront(...(comes.length ? comes : [`#/${route}`, 'dialog']))
  }

  /** Waits until the view, or one of several, named as for `view`, is in front and takes every tap. */
  async inFront(...named: string[]) {
    await this.comesInFront(...named)
    await this.page.waitForTimeout(LOOKED_AT)
    // What still slides would be missed.
    await this.page.waitForFunction(() => document.getAnimations().length === 0)
  }

  async comesInFront(...named: string[]) {
    await this.page.waitForFunction((names) => {
      const front = (window as StartingWindow).phone?.stack?.front()
      return (
        front &&
        names.some((name) => front.id === name || front.address.includes(name)) &&
        !document.getElementById('splash')
      )
    }, named)
  }

  /** Waits for a toast, which may have gone when a busy test comes to look for it. */
  async hears(text: string | RegExp) {
    await this.page.waitForFunction(
      ([wanted, isPattern, memory]) => {
        const { toasts } = window as StartingWindow
        const isMeant = (said: string) => (isPattern ? new RegExp(wanted).test(said) : said.includes(wanted))
        const index = toasts.findIndex(({ said, at }) => Date.now() - at < memory && isMeant(said))
        return index >= 0 && toasts.splice(index, 1)
      },
      [text instanceof RegExp ? text.source : text, text instanceof RegExp, REMEMBERED] as const,
    )
  }

  /** Taps until the button hears it: content that slides, as when a synchronisation begins, takes no tap. */
  async tap(button: Locator) {
    for (let isHeard = false; !isHeard;) {
      const tap = await button.evaluateHandle((element) => {
        const state = { isHeard: false }
        element.addEventListener('click', () => void (state.isHeard = true), { once: true })
        return state
      })
      await button.click()
      isHeard = await tap.evaluate((state) => state.isHeard)
    }
  }

  /** Draws a finger over the screen. */
  async swipe({ x, y }: { x: number; y: number }, sideways: number, down = 0) {
    const session = await this.context.newCDPSession(this.page)
    const at = (part: number) => [{ x: x + sideways * part, y: y + down * part }]
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) })
    for (const part of [0.3, 0.6, 1]) {
      await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(part) })
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }

  /** Presses back until it means more than a waiting layer, which may come over a page at any moment. */
  async goBack() {
    for (let isTaken = true; isTaken;) {
      const pressed = this.page.evaluate(
        () =>
          new Promise<{ front: string; after?: string; isTaken: boolean }>((resolve) => {
            const { phone } = window as PhoneWindow
            // Of two listeners of a window the older one comes first: a new one would see what the press has left.
            phone.pressBack = () => {
              const { address, extras } = phone.stack.front()!
              const isTaken = address.includes('waiting.html') && extras.backEvent === null
              delete (phone as Partial<Phone>).pressBack
              phone.pressBack()
              setTimeout(() => resolve({ front: address, after: phone.stack.front()?.address, isTaken }))
            }
          }),
      )
      await this.page.goBack()
      const { front, after } = ({ isTaken } = await pressed)
      this.hear(`back: ${front} -> ${after}`)
      // Until the phone has returned to its own entry, another press would leave the site.
      await this.page.waitForFunction(() => (history.state as { phone?: string } | null)?.phone === 'open')
    }
  }

  swipeBack = () => this.swipe({ x: 5, y: 400 }, 215)

  /** As `page.waitForFunction`, which takes the promise of an async function for an answer. */
  async until(condition: () => Promise<boolean>) {
    while (!(await this.page.evaluate(condition))) await this.page.waitForTimeout(100)
  }

  /** Waits until the whole package lies on the phone. */
  async packageKept() {
    await this.until(async () => {
      const names = (await caches.keys()).filter((name) => name.startsWith('package-'))
      const cache = await caches.open(names[0]!)
      return Boolean(await cache.match('/icons/icon-192.png'))
    })
  }

  /** Waits until the phone has stored what was entered last, by its own clock, which stands still when it is busy. */
  async stored() {
    await (
      await this.view('console')
    ).evaluate(async () => {
      await new Promise((resolve) => {
        setTimeout(resolve, 1000)
      })
      // The database does one thing after the other.
      await window.DBUtils.sql.select('t_debug_log')
    })
  }

  /** Taps twice on one spot, as a hasty finger does: 60 ms apart, however long a busy machine needs in between. */
  async tapTwice(x: number, y: number) {
    const session = await this.context.newCDPSession(this.page)
    const begun = Date.now() / 1000
    for (const timestamp of [begun, begun + 0.06]) {
      await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp })
      await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.02 })
    }
    await session.detach()
  }

  /** What the browser has said, the application's own log, and the web views with the one in front last. */
  async log(): Promise<string> {
    const state = this.page.evaluate(async () => {
      const { stack } = (window as PhoneWindow).phone
      const { toasts } = window as StartingWindow
      const { DBUtils } = stack.front()!.frame.contentWindow as Partial<Window>
      return [
        ...((await DBUtils?.sql.select('t_debug_log').catch(() => [])) ?? []),
        ...toasts,
        ...[...stack.views, stack.front()!].map(({ id, address, visible }) => ({ id, address, visible })),
      ].map((line) => JSON.stringify(line))
    })
    const late = this.page.waitForTimeout(10_000).then(() => ['The page no longer answers'])
    return [...this.heard, ...(await Promise.race([state, late]).catch((error: unknown) => [String(error)]))].join('\n')
  }

  /** As when the system ends the browser: nothing gets to save itself. */
  async kill() {
    const session = await this.context.newCDPSession(this.page)
    await session.send('Browser.crash' as 'Browser.close').catch(() => undefined)
    await this.context.close().catch(() => undefined)
  }

  async close() {
    await this.context.close()
    rmSync(this.folder, { recursive: true, force: true })
  }
}

const folders: string[] = []
process.once('exit', () => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true })
})

function newFolder(name: string): string {
  const folder = mkdtempSync(join(tmpdir(), name))
  folders.push(folder)
  return folder
}

/** The same site with settings of its own. */
function siteWith(settings: Partial<Settings>): string {
  const folder = newFolder('site-')
  const names = readdirSync(SITE).filter((name) => name !== 'settings.json')
  for (const name of names) symlinkSync(resolve(SITE, name), join(folder, name))
  const built = JSON.parse(readFileSync(join(SITE, 'settings.json'), 'utf8')) as Settings
  writeFileSync(join(folder, 'settings.json'), JSON.stringify({ ...built, ...settings }))
  return folder
}

/** Servers that began with the data in which the copied phones are signed in. */
const copied = new WeakSet<SampleServer>()

export async function startSite(settings?: Partial<Settings>): Promise<SampleServer> {
  const samples = samplesOf()
  if (settings) return startServer({ port: 0, site: siteWith(settings), samples, test: true })
  const dataFolder = newFolder('data-')
  const isCopied = copyOf('data', dataFolder)
  const rewrite = process.env.OTHER_FORMS ? inOtherForms : undefined
  const server = await startServer({
    port: 0,
    site: SITE,
    samples,
    test: true,
    rewrite,
    ...(isCopied && { dataFolder }),
  })
  if (isCopied) copied.add(server)
  return server
}
