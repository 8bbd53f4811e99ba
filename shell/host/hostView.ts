import type { Animation, WebViewOptions, Json, NativeViewDescription, ViewEvent, WebView } from '../types'
import { animateView, oppositeAnimation } from './animation'
import { HostNativeView } from './nativeView'
import { frameSandboxAttributeFor, resolveAddress } from './addresses'
import type { ViewStack } from './viewStack'

type PageWindow = Window & typeof globalThis
type Handler = (...args: never[]) => unknown

interface Listener {
  event: ViewEvent
  call: () => void
}

/** A web view: an iframe with the native sub-views that are drawn over it. */
export class HostView implements WebView {
  readonly id: string
  readonly layer: boolean
  readonly closesWithOpener: boolean
  readonly extras: Record<string, Json | undefined>
  readonly element = document.createElement('section')
  readonly frame = document.createElement('iframe')
  readonly transparent: boolean
  readonly reachesBottom: boolean
  opener: HostView | null
  parent: HostView | null = null
  closed = false
  shown = false
  /** True after `hide` while the view still slides or fades away. */
  leaving = false
  settled = false
  hasInput = false
  /** Null until the page's first script has connected to the phone. */
  page: PageWindow | null = null

  private readonly firstAddress: string
  private currentAddress: string
  private entrance: Animation = 'none'
  private natives: HostNativeView[] = []
  private listeners: Listener[] = []
  private exposed = new Map<string, Handler>()
  private waiting: (() => void)[] = []
  private lastFocused: Element | null = null
  private hasLoaded = false

  constructor(
    private readonly stack: ViewStack,
    options: WebViewOptions,
    opener: HostView | null,
  ) {
    const { id, address, style = {}, extras = {}, layer = false, closesWithOpener = false } = options
    this.id = id
    this.layer = layer
    this.closesWithOpener = closesWithOpener
    this.extras = extras
    this.opener = opener
    this.firstAddress = this.currentAddress = address
    this.transparent = style.background === 'transparent'
    this.reachesBottom = !style.bottom
    this.element.className = 'web-view'
    this.element.dataset.id = id
    Object.assign(this.element.style, { top: `${style.top ?? 0}px`, bottom: `${style.bottom ?? 0}px` })
    this.element.style.background = style.background ?? ''
    this.isolate()
    this.frame.addEventListener('load', () => {
      if (this.hasLoaded) this.leave()
      this.hasLoaded = true
      this.emit('loaded')
    })
    this.frame.src = resolveAddress(address)
    this.element.append(this.frame)
  }

  get address() {
    return this.currentAddress
  }
  set address(address: string) {
    this.currentAddress = address
    this.hasInput = false
  }

  /** Created in advance: neither shown yet nor given its page. */
  get idle(): boolean {
    return !this.layer && !this.shown && this.currentAddress === this.firstAddress
  }

  get visible(): boolean {
    return this.shown && !this.closed && (this.parent?.visible ?? true)
  }

  get covered(): boolean {
    const page = this.parent ?? this
    return page.visible && this.stack.isCovered(page)
  }

  /** Called by the page's first script. Runs the calls that other views have made in the meantime. */
  connect(page: PageWindow) {
    this.page = page
    this.exposed.clear()
    page.addEventListener(
      'input',
      () => {
        this.hasInput = true
      },
      { capture: true },
    )
    const waiting = this.waiting
    this.waiting = []
    for (const deliver of waiting) deliver()
  }

  expose(name: string, handler: Handler) {
    this.exposed.set(name, handler)
  }

  show(animation: Animation = 'none') {
    if (this.closed) return
    this.entrance = animation
    this.shown = true
    this.settled = animation === 'none'
    this.stack.raise(this)
    if (!this.settled) {
      void animateView(this.element, animation).then(() => {
        this.settled = true
        this.stack.arrange()
      })
    }
    this.emit('show')
  }

  hide(animation: Animation = 'none') {
    if (!this.shown) return
    this.leaving = animation !== 'none' && this.visible
    this.shown = false
    this.stack.arrange()
    this.emit('hide')
    if (!this.leaving) return
    void animateView(this.element, animation).then(() => {
      this.leaving = false
      // A finished animation would keep the view off the screen when it is shown again.
      for (const each of this.element.getAnimations()) if (each.playState === 'finished') each.cancel()
      this.stack.arrange()
    })
  }

  close(animation: Animation = oppositeAnimation(this.entrance)) {
    if (this.closed) return
    const seen = this.element.style.visibility === 'visible'
    this.closed = true
    // While this view slides away, touches go to the view below.
    this.element.style.pointerEvents = 'none'
    this.stack.remove(this)
    for (const child of this.children()) child.close('none')
    this.emit('close')
    // The page is removed later, as the call may come from its own script.
    setTimeout(() => {
      void (seen ? animateView(this.element, animation) : Promise.resolve()).then(() => this.element.remove())
    })
  }

  load(address: string) {
    const { page, frame } = this
    const target = new URL(resolveAddress(address), location.href)
    this.address = address
    this.page = null
    this.isolate()
    frame.contentWindow?.location.replace(target.href)
    // If only the part after "#" differs, the browser doesn't load the page again by itself.
    if (page?.location.href.split('#')[0] === target.href.split('#')[0]) page?.location.reload()
  }

  private leave() {
    for (const native of this.natives) native.showDrawingsAfterLeaving()
  }

  private get host() {
    return new URL(resolveAddress(this.currentAddress), location.href).host
  }

  /** Whether the view is still loading an outside page from this host. */
  isLoadingFrom(host: string): boolean {
    return frameSandboxAttributeFor(this.currentAddress) !== null && !this.hasLoaded && this.host === host
  }

  /**
   * Called when an outside page in some view navigates to this host. That may be this view's page, so its bar stops
   * naming the earlier host. Doesn't wait for the new page, which may never finish loading.
   */
  handleNavigationTo(host: string) {
    if (frameSandboxAttributeFor(this.currentAddress) !== null && this.shown && this.host !== host) this.leave()
  }

  private isolate() {
    const limits = frameSandboxAttributeFor(this.currentAddress)
    // Outside pages get no camera, microphone or position, and no full screen, which would hide whose page it is.
    this.frame.allow = limits === null ? 'camera; microphone; geolocation; fullscreen; clipboard-write' : ''
    if (limits === null) this.frame.removeAttribute('sandbox')
    else this.frame.setAttribute('sandbox', limits)
  }

  /** While `blocked`, touch, keyboard and screen reader can't reach the view. */
  block(blocked: boolean) {
    if (blocked && !this.element.inert) this.lastFocused = this.page?.document.activeElement ?? null
    this.element.inert = blocked
  }

  /** Gives the focus back to the element that had it, except to a text field, which would open the keyboard. */
  takeFocus() {
    this.frame.focus({ preventScroll: true })
    const element = this.lastFocused as HTMLElement | null
    if (!element?.matches('input, textarea')) element?.focus({ preventScroll: true })
  }

  append(child: WebView) {
    const own = this.stack.requireHostView(child)
    own.parent = this
    this.stack.arrange()
  }

  children() {
    return this.stack.views.filter((view) => view.parent === this)
  }

  call(name: string, ...args: (Json | undefined)[]) {
    void this.callForResult(name, ...args)
  }

  callForResult(name: string, ...args: (Json | undefined)[]): Promise<Json | undefined> {
    if (this.closed) return Promise.resolve(undefined)
    return new Promise((settle) => {
      const answer = (value: Json | undefined) => {
        stopListening()
        settle(value)
      }
      const stopListening = this.on('close', () => answer(undefined))
      const text = JSON.stringify(args)
      const deliver = () => this.deliver(name, text, answer)
      if (this.page) deliver()
      else this.waiting.push(deliver)
    })
  }

  /**
   * Runs the exposed function in a task of its page, with arguments made in the page's realm. Errors
   * of the function go to the page's error handler.
   */
  private deliver(name: string, text: string, answer: (value: Json | undefined) => void) {
    const page = this.page!
    const run = async () => this.exposed.get(name)?.(...(page.JSON.parse(text) as never[])) as Json | undefined
    page.setTimeout(() => {
      run().then(answer, (error: unknown) => {
        page.reportError(error)
        answer(undefined)
      })
    })
  }

  on(event: ViewEvent, call: () => void) {
    const listener = { event, call }
    this.listeners.push(listener)
    return () => {
      this.listeners = this.listeners.filter((each) => each !== listener)
    }
  }

  emit(event: ViewEvent) {
    for (const { event: wanted, call } of this.listeners) if (wanted === event) call()
  }

  /** Removes the listeners that a closed page has added: they would keep the whole page in memory. */
  forgetListenersOf(page: PageWindow) {
    this.listeners = this.listeners.filter(({ call }) => !(call instanceof page.Function))
  }

  nativeViews() {
    return [...this.natives]
  }

  addNativeView(description: NativeViewDescription) {
    const view = new HostNativeView(description, (closed) => {
      this.natives = this.natives.filter((each) => each !== closed)
    })
    if (description.closesWebView) view.on('click', () => this.close())
    this.natives.push(view)
    // Puts the native view before the frame, so that a screen reader reads the title and the back button first.
    this.frame.before(view.element)
    return view
  }
}
