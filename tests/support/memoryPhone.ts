import { phoneFileAddress, phoneFilePath } from '../../shell/services/media/addresses'
import { parseResponseSlices } from '../../shell/services/parsing/longAnswer'
import { createSessionStore } from '../../shell/services/sessionStore'
import type {
  WebViewOptions,
  Json,
  NativeDrawing,
  NativeView,
  NativeViewDescription,
  PhoneEvent,
  PushNotification,
  Shell,
  ViewEvent,
  WebView,
} from '../../shell/types'

class MemoryNativeView implements NativeView {
  drawings: NativeDrawing[]
  readonly clicks: (() => void)[] = []
  constructor(
    readonly view: MemoryView,
    readonly description: NativeViewDescription,
  ) {
    this.drawings = [...(description.drawings ?? [])]
  }
  get id() {
    return this.description.id
  }
  draw(drawings: NativeDrawing[]) {
    this.drawings.push(...drawings)
  }
  clear() {
    this.drawings = []
  }
  on(_event: 'click', listener: () => void) {
    this.clicks.push(listener)
  }
  close() {
    this.view.natives = this.view.natives.filter((native) => native !== this)
  }
}

/** A web view without a page, for unit tests. It records the calls that it gets. */
export class MemoryView implements WebView {
  readonly id: string
  readonly layer: boolean
  readonly extras: Record<string, Json | undefined>
  address: string
  opener: WebView | null = null
  closed = false
  visible = false
  covered = false
  hasInput = false
  natives: MemoryNativeView[] = []
  readonly calls: [string, ...(Json | undefined)[]][] = []
  readonly exposed = new Map<string, (...args: never[]) => unknown>()
  private readonly listeners: [ViewEvent, () => void][] = []
  private readonly appended: WebView[] = []

  constructor(
    private readonly phone: MemoryPhone,
    options: WebViewOptions,
  ) {
    this.id = options.id
    this.address = options.address
    this.layer = options.layer ?? false
    this.extras = options.extras ?? {}
  }
  emit(event: ViewEvent) {
    for (const [name, listener] of [...this.listeners]) if (name === event) listener()
  }
  show() {
    this.visible = true
    this.emit('show')
  }
  hide() {
    this.visible = false
    this.emit('hide')
  }
  close() {
    if (this.closed) return
    this.closed = true
    this.phone.views = this.phone.views.filter((view) => view !== this)
    this.emit('close')
  }
  load(address: string) {
    this.address = address
  }
  append(child: WebView) {
    this.appended.push(child)
  }
  children() {
    return this.appended.filter((child) => !child.closed)
  }
  call(name: string, ...args: (Json | undefined)[]) {
    this.calls.push([name, ...args])
    this.exposed.get(name)?.(...(args as never[]))
  }
  async callForResult(name: string, ...args: (Json | undefined)[]) {
    this.calls.push([name, ...args])
    return (await this.exposed.get(name)?.(...(args as never[]))) as Json | undefined
  }
  on(event: ViewEvent, listener: () => void) {
    const entry: [ViewEvent, () => void] = [event, listener]
    this.listeners.push(entry)
    return () => void this.listeners.splice(this.listeners.indexOf(entry), 1)
  }
  nativeViews() {
    return this.natives
  }
  addNativeView(description: NativeViewDescription) {
    const native = new MemoryNativeView(this, description)
    this.natives.push(native)
    return native
  }
}

/** The phone without a browser, for unit tests. The test runs as the page of `current`, its first web view. */
class MemoryPhone {
  views: MemoryView[] = []
  current: MemoryView
  toasts: string[] = []
  quits = 0
  connection: ReturnType<Shell['network']['type']> = 'wifi'
  clientId: string | null = 'client-1'
  readonly storage = createSessionStore()
  readonly session = createSessionStore()
  notifications: PushNotification[] = []
  badge = 0
  /** Whether the screen is kept from sleeping. */
  isLit = false
  private readonly listeners: [PhoneEvent, (payload: string) => void][] = []
  private readonly turns = new Map<string, Promise<unknown>>()
  private answer: { name: string; content: Blob } | null = null

  constructor() {
    this.current = this.create({ id: 'test', address: '_www/application/index.html#/test' })
  }

  create(options: WebViewOptions): MemoryView {
    const view = new MemoryView(this, options)
    view.opener = this.current ?? null
    this.views.push(view)
    return view
  }

  emit(event: PhoneEvent, payload = '') {
    for (const [name, listener] of [...this.listeners]) if (name === event) listener(payload)
  }

  /** Removes all that a test has left behind, listeners too. Modules that were imported earlier keep this phone. */
  reset() {
    this.storage.clear()
    this.session.clear()
    this.listeners.length = 0
    this.views = []
    this.current = this.create({ id: 'test', address: '_www/application/index.html#/test' })
    Object.assign(this, {
      toasts: [],
      quits: 0,
      connection: 'wifi',
      clientId: 'client-1',
      notifications: [],
      badge: 0,
      isLit: false,
      answer: null,
    })
  }

  connect(): Shell {
    const unavailable = () => Promise.reject(new Error('not part of the phone in memory'))
    return {
      views: {
        current: () => this.current,
        create: (options) => this.create(options),
        all: () => this.views,
        find: (id) => this.views.find((view) => view.id === id) ?? null,
      },
      storage: this.storage,
      session: this.session,
      database: {
        run: unavailable,
        transaction: () => {
          throw new Error('not part of the phone in memory')
        },
      },
      files: { exists: unavailable, read: unavailable, write: unavailable, list: unavailable, remove: unavailable },
      storagePersistence: { mayBeCleared: () => false, noteUnsentCount: () => undefined },
      media: {
        takePicture: unavailable,
        choosePictures: unavailable,
        recordVideo: unavailable,
        videoDuration: unavailable,
        composePictures: unavailable,
        phoneFileAddress,
        phoneFilePath,
      },
      network: { type: () => this.connection },
      device: {
        os: { name: 'Android', version: '15', vendor: 'Google' },
        vendor: 'Acme',
        model: 'Site 5',
        imei: '860000000000001',
        version: '3.3',
      },
      push: {
        clientId: () => this.clientId,
        notify: (notification) => void this.notifications.push(notification),
        clearNotifications: () => {
          this.notifications = []
        },
        setBadge: (count) => {
          this.badge = count
        },
      },
      transfers: { download: unavailable, send: unavailable },
      speech: { available: false, listen: unavailable, stop: () => undefined },
      settings: { server: 'https://server.test', officeViewer: 'https://office.test', endpoints: {} },
      on: (event, listener) => void this.listeners.push([event, listener]),
      expose: (name, handler) => void this.current.exposed.set(name, handler),
      reportRendered: () => undefined,
      toast: (text) => void this.toasts.push(text),
      closeSplash: () => undefined,
      quit: () => void this.quits++,
      updateApplication: () => Promise.resolve(false),
      openOutside: () => undefined,
      exportFile: unavailable,
      keepScreenOn: (isLit) => {
        this.isLit = isLit
      },
      async parseLargeResponse(content, options) {
        const { readSlice, ...head } = parseResponseSlices(await content.text(), options)
        return { ...head, readSlice: (...place) => Promise.resolve(readSlice(...place)) }
      },
      cacheResponse: (name, content) => {
        this.answer = { name, content }
      },
      cachedResponse: (name) => (this.answer?.name === name ? this.answer.content : null),
      runExclusively: <T>(name: string, work: () => Promise<T>) => {
        const turn = (this.turns.get(name) ?? Promise.resolve()).then(work, work)
        this.turns.set(
          name,
          turn.catch(() => undefined),
        )
        return turn
      },
    }
  }
}

export const memoryPhone = new MemoryPhone()
