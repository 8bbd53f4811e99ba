import type {
  WebViewOptions,
  Files,
  StoragePersistence,
  KeyValueStore,
  Media,
  PhoneEvent,
  Settings,
  Shell,
} from '../types'
import { createDatabaseClient } from '../services/database/client'
import type { DatabaseHost } from '../services/database/host'
import { describeDevice, installationId } from '../services/device'
import { createBrowserMedia } from '../services/media'
import { exportFile } from '../services/handOver'
import { connectionType } from '../services/network'
import { createResponseParser } from '../services/parsing'
import { BrowserPush } from '../services/push'
import { createBrowserSpeech } from '../services/speech'
import { createBrowserTransfers } from '../services/transfers'
import { createScreenWakeLock } from '../services/wakeLock'
import { isAddressForOutsideApplication } from './addresses'
import { withStorageErrorToast, showStorageError } from './fullness'
import { HostView } from './hostView'
import { startNewestBuild } from './package'
import { showToast } from './toast'
import { ViewStack } from './viewStack'

export interface PhoneServices {
  database: DatabaseHost
  storage: KeyValueStore
  session: KeyValueStore
  files: Files
  keeping: StoragePersistence
  settings: Settings
  closeSplash(): void
  quit(): void
  /** Adds the handling of taps and swipes to a page that has just connected. */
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
  private readonly keepLit = createScreenWakeLock()
  private readonly readerFor = createResponseParser()
  private answer: { name: string; content: Blob } | null = null
  /** Views that keep the screen from sleeping. */
  private readonly wakeful = new Set<HostView>()

  constructor(
    screen: HTMLElement,
    private readonly services: PhoneServices,
  ) {
    this.stack = new ViewStack(screen)
    const media = createBrowserMedia(services.files)
    this.media = { ...media, composePictures: withStorageErrorToast(media.composePictures) }
    this.files = { ...services.files, write: withStorageErrorToast(services.files.write) }
    const { settings, storage } = services
    this.push = new BrowserPush(settings.server, installationId(storage), (event, payload) =>
      this.announce(event, payload),
    )
    const announceNetwork = () => this.announce('netchange')
    for (const event of ['online', 'offline']) addEventListener(event, announceNetwork)
    document.addEventListener('securitypolicyviolation', ({ effectiveDirective, blockedURI }) => {
      // For an address without a host, `blockedURI` is only its scheme, such as "data".
      if (effectiveDirective === 'frame-src')
        this.stack.handleNavigationTo(/^\w+:\/\/([^/]+)/.exec(blockedURI)?.[1] ?? '')
    })
    ;(navigator as { connection?: EventTarget }).connection?.addEventListener('change', announceNetwork)
  }

  /** Called by a page's first script. Returns the phone as the page's web view uses it. */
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
    // Made in the page's realm, so that received objects and arrays are of the page's own classes.
    const { port1, port2 } = new page.MessageChannel()
    const disconnect = () => this.services.database.disconnect(port2)
    this.services.database.connect(port2)
    // Undoes the page's open transaction also when the view loads another page.
    page.addEventListener('pagehide', disconnect)
    view.on('close', () => {
      this.unsubscribe(view)
      this.keepScreenOn(view, false)
      disconnect()
    })
    return this.shellFor(view, page, port1)
  }

  open(options: WebViewOptions, opener: HostView | null = null): HostView {
    if (this.stack.find(options.id)) throw new Error(`A web view with the id ${options.id} is already open`)
    const view = new HostView(this.stack, options, opener)
    this.stack.add(view)
    // A closed page still runs while it slides away, and may open another view.
    if (view.closesWithOpener && opener?.closed) view.close()
    return view
  }

  /** Called when the application goes on in another tab. */
  end() {
    this.push.end()
  }

  /** Called for the phone's back key, the browser's back button and a swipe from the edge. */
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

  private announce(announced: PhoneEvent, payload = ''): boolean {
    const heard = this.subscriptions.filter(
      // Hidden views don't get "pushtap": at the start, the tab frame would cover the page that the tap opens.
      ({ event, view }) => event === announced && (event !== 'pushtap' || (view.parent ?? view).visible),
    )
    for (const { call } of heard) call(payload)
    return heard.length > 0
  }

  private unsubscribe(view: HostView) {
    this.subscriptions = this.subscriptions.filter((each) => each.view !== view)
  }

  private shellFor(view: HostView, page: Window & typeof globalThis, databasePort: MessagePort): Shell {
    const { storage, session, keeping: storagePersistence, settings, closeSplash, quit } = this.services
    const { files } = this
    // Waits for the calling script, which may be about to show the view that handles the tap.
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
      database: createDatabaseClient(databasePort, showStorageError),
      files,
      storagePersistence,
      media: this.media,
      transfers: createBrowserTransfers(page, files),
      settings,
      network: { type: connectionType },
      device: { ...describeDevice(), imei: installationId(storage) },
      push: this.push,
      speech: createBrowserSpeech(page),
      on: (event, call) => {
        this.subscriptions.push({ view, event, call })
        if (event === 'pushtap') passOnTap()
      },
      expose: (name, handler) => view.expose(name, handler),
      reportRendered: () => view.emit('rendered'),
      toast: (text) => showToast(text),
      closeSplash() {
        closeSplash()
        passOnTap()
      },
      quit,
      updateApplication: startNewestBuild,
      // A telephone number needs no new tab.
      openOutside(address) {
        if (isAddressForOutsideApplication(address))
          window.open(address, address.startsWith('tel:') ? '_self' : '_blank', 'noopener')
      },
      exportFile: (path, name) => exportFile(files, path, name),
      keepScreenOn: (isLit) => this.keepScreenOn(view, isLit),
      parseLargeResponse: this.readerFor(page),
      cacheResponse: (name, content) => {
        // Copied, as the page's own object would keep the whole page in memory after it has closed.
        this.answer = { name, content: structuredClone(content) }
      },
      cachedResponse: (name) => (this.answer?.name === name ? this.answer.content : null),
      // Each tab has its own locks: a tab that the browser has frozen never releases them.
      runExclusively: (name, work) => page.navigator.locks.request(`phone:${performance.timeOrigin}:${name}`, work),
    }
  }
}
