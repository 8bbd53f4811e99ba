import type { CreateOptions, Files, Keeping, KeyValueStore, Media, PhoneEvent, Settings, Shell } from '../types'
import { databaseClient } from '../services/database/client'
import type { DatabaseHost } from '../services/database/host'
import { describeDevice, installationId } from '../services/device'
import { browserMedia } from '../services/media'
import { handOver } from '../services/handOver'
import { connectionType } from '../services/network'
import { reader } from '../services/parsing'
import { BrowserPush } from '../services/push'
import { browserSpeech } from '../services/speech'
import { browserTransfers } from '../services/transfers'
import { screenKeeper } from '../services/wakeLock'
import { leadsOutside } from './addresses'
import { tellingUnstored, tellUnstored } from './fullness'
import { HostView } from './hostView'
import { startNewestBuild } from './package'
import { showToast } from './toast'
import { ViewStack } from './viewStack'

export interface PhoneServices {
  database: DatabaseHost
  storage: KeyValueStore
  session: KeyValueStore
  files: Files
  keeping: Keeping
  settings: Settings
  closeSplash(): void
  quit(): void
  /** The host page's share in a page that has just connected: touches and gestures. */
  watchPage(page: Window & typeof globalThis): void
}

interface Subscription {
  view: HostView
  event: PhoneEvent
  call: (payload: string) => void
}

export class Phone {
  readonly stack: ViewStack
  private readonly files: Files
  private readonly media: Media
  private readonly push: BrowserPush
  private subscriptions: Subscription[] = []
  private readonly keepLit = screenKeeper()
  private readonly readerFor = reader()
  private answer: { name: string; content: Blob } | null = null
  /** Whose screen may not sleep. */
  private readonly wakeful = new Set<HostView>()

  constructor(
    screen: HTMLElement,
    private readonly services: PhoneServices,
  ) {
    this.stack = new ViewStack(screen)
    const media = browserMedia(services.files)
    this.media = { ...media, draw: tellingUnstored(media.draw) }
    this.files = { ...services.files, write: tellingUnstored(services.files.write) }
    const { settings, storage } = services
    this.push = new BrowserPush(settings.server, installationId(storage), (event, payload) =>
      this.announce(event, payload),
    )
    const announceNetwork = () => this.announce('netchange')
    for (const event of ['online', 'offline']) addEventListener(event, announceNetwork)
    document.addEventListener('securitypolicyviolation', ({ effectiveDirective, blockedURI }) => {
      // Of an address without a host it names the kind alone.
      if (effectiveDirective === 'frame-src') this.stack.setsOut(/^\w+:\/\/([^/]+)/.exec(blockedURI)?.[1] ?? '')
    })
    ;(navigator as { connection?: EventTarget }).connection?.addEventListener('change', announceNetwork)
  }

  /** A page's first script asks for the phone, as its own web view sees it. */
  connect(page: Window & typeof globalThis): Shell {
    const view = this.stack.views.find((each) => each.frame === page.frameElement)
    if (!view) throw new Error('Only a web view of the phone can connect to it')
    this.unsubscribe(view)
    view.connect(page)
    this.services.watchPage(page)
    page.addEventListener(
      'click',
      () => {
        if (this.subscriptions.some(({ event }) => event === 'push')) this.push.askForNotifications()
      },
      { capture: true },
    )
    // The channel is made in the page's realm, so that what comes through it are the page's own records and lists.
    const { port1, port2 } = new page.MessageChannel()
    const disconnect = () => this.services.database.disconnect(port2)
    this.services.database.connect(port2)
    // The view may start anew with another page: nobody would end a transaction of this one.
    page.addEventListener('pagehide', disconnect)
    view.on('close', () => {
      this.unsubscribe(view)
      this.keepScreenOn(view, false)
      disconnect()
    })
    return this.shellFor(view, page, port1)
  }

  open(options: CreateOptions, opener: HostView | null = null): HostView {
    if (this.stack.find(options.id)) throw new Error(`A web view with the id ${options.id} is already open`)
    const view = new HostView(this.stack, options, opener)
    this.stack.add(view)
    // A page that slides away still runs for a moment.
    if (view.bound && opener?.closed) view.close()
    return view
  }

  /** Another tab goes on in its place. */
  end() {
    this.push.end()
  }

  /** The back key, the browser's back button and a swipe from the edge all end here. */
  pressBack() {
    const front = this.stack.front()
    if (!front) return
    const heard = this.subscriptions.filter(({ view, event }) => view === front && event === 'backbutton')
    if (heard.length) heard.forEach(({ call }) => call(''))
    else if (!front.parent) front.close()
  }

  private keepScreenOn(view: HostView, isLit: boolean) {
    if (isLit) this.wakeful.add(view)
    else this.wakeful.delete(view)
    this.keepLit(this.wakeful.size > 0)
  }

  private announce(wanted: PhoneEvent, payload = ''): boolean {
    const heard = this.subscriptions.filter(
      // While the application starts, its frame would cover the page that a tap opens.
      ({ event, view }) => event === wanted && (event !== 'pushtap' || (view.parent ?? view).visible),
    )
    for (const { call } of heard) call(payload)
    return heard.length > 0
  }

  private unsubscribe(view: HostView) {
    this.subscriptions = this.subscriptions.filter((each) => each.view !== view)
  }

  private shellFor(view: HostView, page: Window & typeof globalThis, databasePort: MessagePort): Shell {
    const { storage, session, keeping, settings, closeSplash, quit } = this.services
    const { files } = this
    // What is shown in the same breath is visible then.
    const passOnTap = () => void setTimeout(() => this.push.passOnTap())
    return {
      views: {
        current: () => view,
        create: (options) => this.open(options, view),
        all: () => [...this.stack.views],
        find: (id) => this.stack.find(id),
      },
      storage,
      session,
      database: databaseClient(databasePort, tellUnstored),
      files,
      keeping,
      media: this.media,
      transfers: browserTransfers(page, files),
      settings,
      network: { type: connectionType },
      device: { ...describeDevice(), imei: installationId(storage) },
      push: this.push,
      speech: browserSpeech(page),
      on: (event, call) => {
        this.subscriptions.push({ view, event, call })
        if (event === 'pushtap') passOnTap()
      },
      expose: (name, handler) => view.expose(name, handler),
      rendered: () => view.emit('rendered'),
      toast: (text) => showToast(text),
      closeSplash() {
        closeSplash()
        passOnTap()
      },
      quit,
      renew: startNewestBuild,
      // A tap in any web view, a dialog's too, lets the host page open something. A dialler takes no tab of its own.
      openOutside(address) {
        if (leadsOutside(address)) window.open(address, address.startsWith('tel:') ? '_self' : '_blank', 'noopener')
      },
      handOver: (path, name) => handOver(files, path, name),
      keepScreenOn: (isLit) => this.keepScreenOn(view, isLit),
      readLong: this.readerFor(page),
      keepAnswer: (name, content) => {
        // The page's own record would keep the whole page in memory after it has closed.
        this.answer = { name, content: structuredClone(content) }
      },
      keptAnswer: (name) => (this.answer?.name === name ? this.answer.content : null),
      exclusive: (name, work) => page.navigator.locks.request(`phone:${name}`, work),
    }
  }
}
