import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Frame, type Page } from 'playwright-core'
import { type SampleServer, startServer } from '../../server/start'

export const SITE = join(import.meta.dirname, '../../dist')

export interface PhoneOptions {
  /** Where the browser keeps what the phone stores; the same folder again is the same phone. */
  folder?: string
  viewport?: { width: number; height: number }
}

/** A browser on the size of a phone, with storage of its own. */
export class TestPhone {
  private constructor(readonly context: BrowserContext, readonly page: Page, readonly folder: string) {}

  static async start(url: string, { folder, viewport = { width: 390, height: 844 } }: PhoneOptions = {}) {
    const home = folder ?? mkdtempSync(join(tmpdir(), 'phone-'))
    const context = await chromium.launchPersistentContext(home, {
      executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
      viewport, hasTouch: true, isMobile: true, locale: 'zh-CN', timezoneId: 'Asia/Shanghai',
      userAgent: 'Mozilla/5.0 (Linux; Android 15; Site 5) AppleWebKit/537.36 Chrome/150.0 Mobile Safari/537.36',
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--no-first-run'],
    })
    const page = context.pages()[0] ?? (await context.newPage())
    await page.goto(url)
    return new TestPhone(context, page, home)
  }

  /** The page of a web view, by the view's id or by a part of its address ("#/login"). */
  async view(named: string): Promise<Frame> {
    const handle = await this.page.waitForFunction((name) => {
      const { phone } = window as unknown as { phone?: { stack: { views: { id: string; address: string }[] } } }
      const view = phone?.stack.views.findLast(({ id, address }) => id === name || address.includes(name))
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

export const startSite = (): Promise<SampleServer> => startServer({ port: 0, site: SITE, test: true })
