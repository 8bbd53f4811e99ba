import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Frame, type Locator, type Page } from 'playwright-core'
import { type SampleServer, samplePassword, startServer } from '../../server/start'
import type { Phone } from '../../shell/host/phone'
import type { Settings } from '../../shell/types'
import { copyPreparedFolder, sharedSamplesFolder } from './copies'
import { rewriteAsOtherServer } from './otherForms'
import { MAX_WAIT } from './patience'
import type { PhoneWindow, StartingWindow } from './phoneWindow'

export const BUILT_SITE = process.env.SITE ?? join(import.meta.dirname, '../../dist')

/**
 * All phones see the server of their test at this address, whatever its real port is. Browsers store data by address:
 * a copied phone finds its data only at the same one.
 */
export const SITE_ADDRESS = 'http://localhost:4711'

const CHROMIUM = ['/usr/bin/chromium-headless-shell', '/usr/bin/chromium'].find(existsSync)

/** In ms. Nobody taps sooner on something that has just appeared, and many buttons ignore such taps. */
const REACTION_TIME = 300

/** In ms. Tests ignore older toasts, which belong to earlier actions. */
const MAX_TOAST_AGE = 15_000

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
 * Lets taps pass through notifications: one may cover a button after the test has found it. Tests that tap
 * notifications remove this style again.
 */
function tapThroughNotifications() {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('.phone-banner { pointer-events: none !important }')
  document.adoptedStyleSheets.push(sheet)
}

/**
 * Lets tests click faster than people tap: reports a tap elsewhere before each click, so that the phone doesn't take the
 * click for a second tap. Real touches are treated as on any phone.
 */
function allowQuickClicks() {
  const tapElsewhere = ({ pointerType }: PointerEvent) =>
    pointerType === 'mouse' && top!.dispatchEvent(new MouseEvent('click', { detail: 1, screenX: -1000 }))
  addEventListener('pointerdown', tapElsewhere, { capture: true })
}

export interface PhoneOptions {
  /** The folder for all that the phone stores. A browser that starts with it again is the same phone. */
  folder?: string
  viewport?: { width: number; height: number }
  /** Starts the phone without a network. */
  offline?: boolean
}

export const openPhones = new Set<TestPhone>()

/** A browser with the screen size of a phone and storage of its own. */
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
      // Without UTF-8, Chromium can't store anything in a folder whose path has Chinese characters.
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
      viewport,
      offline,
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      timezoneId: 'Asia/Shanghai',
      userAgent: 'Mozilla/5.0 (Linux; Android 15; Site 5) AppleWebKit/537.36 Chrome/150.0 Mobile Safari/537.36',
      args: [
        `--host-resolver-rules=MAP ${new URL(SITE_ADDRESS).host} 127.0.0.1:${port}`,
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--no-first-run',
        // Without this, Chromium 150 forgets `offline` whenever the page loads: `navigator.onLine` is true again.
        '--enable-features=RenderDocument:level/subframe',
        // Turns off the browser's optimisations: in a short test they cost more time than they save.
        ...(process.env.VITEST
          ? ['--js-flags=--no-maglev --no-opt --no-sparkplug --liftoff-only --single-threaded-gc']
          : []),
      ],
    })
    context.setDefaultTimeout(MAX_WAIT)
    // The bench runs with tsx, whose compiler adds calls of `__name` to functions that run in the page.
    await context.addInitScript('globalThis.__name ??= (value) => value')
    await context.addInitScript(recordToasts)
    await context.addInitScript(tapThroughNotifications)
    await context.addInitScript(allowQuickClicks)
    const page = context.pages()[0] ?? (await context.newPage())
    await page.goto(SITE_ADDRESS + pathname)
    return new TestPhone(context, page, home)
  }

  /** Starts the phone of a user who has signed in and synchronised before. The workbench is in front. */
  static async signedIn(server: SampleServer, number = '13800000001', options: PhoneOptions = {}) {
    const folder = options.folder ?? mkdtempSync(join(tmpdir(), 'phone-'))
    const isKnown = copied.has(server) && copyPreparedFolder(number, folder)
    const phone = await TestPhone.start(server.url, { ...options, folder })
    if (!isKnown) await phone.signIn(number, samplePassword)
    await phone.inFront('console')
    // The browser's back button reaches the application only after a first touch.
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

  /** Opens a page and waits until `comes` is in front: by default the page, or a dialog with which some pages begin. */
  async open(route: string, ...comes: string[]) {
    await this.page.waitForFunction((target) => {
      const { NativeUtil } = (window as PhoneWindow).phone.stack.front()!.frame.contentWindow as Partial<Window>
      // A loading layer in front has no `NativeUtil`: tries again until the layer has gone.
      NativeUtil?.showPreload(NativeUtil.getPreload(), target, true)
      return Boolean(NativeUtil)
    }, route)
    await this.inFront(...(comes.length ? comes : [`#/${route}`, 'dialog']))
  }

  /** Waits until one of the views, given by id or part of the address, is in front and reacts to taps. */
  async inFront(...named: string[]) {
    await this.comesInFront(...named)
    await this.page.waitForTimeout(REACTION_TIME)
    // A tap would miss a button that still moves.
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

  /** Waits for a toast with this text, or finds one that has disappeared a few seconds ago. Finds each toast once. */
  async waitForToast(text: string | RegExp) {
    await this.page.waitForFunction(
      ([wanted, isPattern, memory]) => {
        const { toasts } = window as StartingWindow
        const isMeant = (said: string) => (isPattern ? new RegExp(wanted).test(said) : said.includes(wanted))
        const index = toasts.findIndex(({ said, at }) => Date.now() - at < memory && isMeant(said))
        return index >= 0 && toasts.splice(index, 1)
      },
      [text instanceof RegExp ? text.source : text, text instanceof RegExp, MAX_TOAST_AGE] as const,
    )
  }

  /**
   * Taps until the button gets a click. Moving content ignores taps, for example when a synchronisation begins, and a
   * loading layer may appear over the button and take the tap.
   */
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

  /** Moves a finger over the screen, by so many px to the right and down. */
  async swipe({ x, y }: { x: number; y: number }, sideways: number, down = 0) {
    const session = await this.context.newCDPSession(this.page)
    const at = (part: number) => [{ x: x + sideways * part, y: y + down * part }]
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) })
    for (const part of [0.3, 0.6, 1]) {
      await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(part) })
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }

  /** Presses back, and does so again if only a loading layer took the press: one may cover the page at any moment. */
  async goBack() {
    for (let isTaken = true; isTaken;) {
      const pressed = this.page.evaluate(
        () =>
          new Promise<{ front: string; after?: string; isTaken: boolean }>((resolve) => {
            const { phone } = window as PhoneWindow
            // Replaces the function for one press. A listener would run too late to see which view was in front.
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
      // The phone returns to its own history entry after each press. Before that, another press would leave the site.
      await this.page.waitForFunction(() => (history.state as { phone?: string } | null)?.phone === 'open')
    }
  }

  swipeBack = () => this.swipe({ x: 5, y: 400 }, 215)

  /** Waits until an async condition is true. `page.waitForFunction` doesn't do that: it takes any promise for true. */
  async waitUntil(condition: () => Promise<boolean>) {
    while (!(await this.page.evaluate(condition))) await this.page.waitForTimeout(100)
  }

  /** Waits until the browser has cached the whole application, which then also starts without a network. */
  async waitUntilCached() {
    await this.waitUntil(async () => {
      const names = (await caches.keys()).filter((name) => name.startsWith('package-'))
      const cache = await caches.open(names[0]!)
      return Boolean(await cache.match('/logo/icon-192.png'))
    })
  }

  /** Waits until the phone has stored the last input. Waits within the page, since a busy phone stores later. */
  async waitUntilStored() {
    await (
      await this.view('console')
    ).evaluate(async () => {
      await new Promise((resolve) => {
        setTimeout(resolve, 1000)
      })
      // The database works in order: the response to this query means that all earlier changes are stored.
      await window.DBUtils.sql.select('t_debug_log')
    })
  }

  /** Taps the same spot twice. The phone sees 60 ms between the taps, however busy the machine is. */
  async tapTwice(x: number, y: number) {
    const session = await this.context.newCDPSession(this.page)
    const begun = Date.now() / 1000
    for (const timestamp of [begun, begun + 0.06]) {
      await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp })
      await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.02 })
    }
    await session.detach()
  }

  /** The browser's messages, the application's log, toasts and open web views. The view in front comes last. */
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

  /** Ends the browser as a phone's system does when it needs memory: pages can't save anything before. */
  async kill() {
    const session = await this.context.newCDPSession(this.page)
    await session.send('Browser.crash' as 'Browser.close').catch(() => undefined)
    await this.context.close().catch(() => undefined)
  }

  async close() {
    // Otherwise a response that the test is just changing would end the whole run with an error.
    await this.context.unrouteAll({ behavior: 'ignoreErrors' })
    await this.context.close()
    // On Windows, the browser's files stay open for a moment.
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 10 })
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

/** Makes a folder with the built application and changed settings. */
function siteWith(settings: Partial<Settings>): string {
  const folder = newFolder('site-')
  cpSync(BUILT_SITE, folder, { recursive: true })
  const built = JSON.parse(readFileSync(join(BUILT_SITE, 'settings.json'), 'utf8')) as Settings
  writeFileSync(join(folder, 'settings.json'), JSON.stringify({ ...built, ...settings }))
  return folder
}

/** Servers that started with the prepared data. Only they know the logins of the prepared phones. */
const copied = new WeakSet<SampleServer>()

export async function startSite(settings?: Partial<Settings>): Promise<SampleServer> {
  const samples = sharedSamplesFolder()
  if (settings) return startServer({ port: 0, site: siteWith(settings), samples, test: true })
  const dataFolder = newFolder('data-')
  const isCopied = copyPreparedFolder('data', dataFolder)
  const rewrite = process.env.OTHER_FORMS ? rewriteAsOtherServer : undefined
  const server = await startServer({
    port: 0,
    site: BUILT_SITE,
    samples,
    test: true,
    rewrite,
    ...(isCopied && { dataFolder }),
  })
  if (isCopied) copied.add(server)
  return server
}
