import type { Animation, CreateOptions, Json, NativeViewDescription, ViewEvent, WebView } from '../types'
import { animate, opposite } from './animation'
import { HostNativeView } from './nativeView'
import { isolation, resolveAddress } from './addresses'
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
  readonly bound: boolean
  readonly extras: Record<string, Json | undefined>
  readonly element = document.createElement('section')
  readonly frame = document.createElement('iframe')
  readonly transparent: boolean
  readonly reachesBottom: boolean
  opener: HostView | null
  parent: HostView | null = null
  closed = false
  shown = false
  /** Hidden already, but still on its way out of sight. */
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
    options: CreateOptions,
    opener: HostView | null,
  ) {
    const { id, address, style = {}, extras = {}, layer = false, bound = false } = options
    this.id = id
    this.layer = layer
    this.bound = bound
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

  /** Made ahead: nobody has shown it yet or given it its page. */
  get idle(): boolean {
    return !this.layer && !this.shown && this.currentAddress === this.firstAddress
  }

  get visible(): boolean {
    return this.shown && !this.closed && (this.parent?.visible ?? true)
  }

  /** The page's first script has run: what others called meanwhile can come now. */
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
      void animate(this.element, animation).then(() => {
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
    void animate(this.element, animation).then(() => {
      this.leaving = false
      // It would stay where it went when it is shown again.
      for (const each of this.element.getAnimations()) if (each.playState === 'finished') each.cancel()
      this.stack.arrange()
    })
  }

  close(animation: Animation = opposite(this.entrance)) {
    if (this.closed) return
    const seen = this.element.style.visibility === 'visible'
    this.closed = true
    // While it slides away, touches already mean the page below.
    this.element.style.pointerEvents = 'none'
    this.stack.remove(this)
    for (const child of this.children()) child.close('none')
    this.emit('close')
    // Its own script may be what closes it: the page goes once that script has ended.
    setTimeout(() => {
      void (seen ? animate(this.element, animation) : Promise.resolve()).then(() => this.element.remove())
    })
  }

  load(address: string) {
    const { page, frame } = this
    const target = new URL(resolveAddress(address), location.href)
    this.address = address
    this.page = null
    this.isolate()
    frame.contentWindow?.location.replace(target.href)
    // Another route of the same page is no new page to a browser.
    if (page?.location.href.split('#')[0] === target.href.split('#')[0]) page?.location.reload()
  }

  private leave() {
    for (const native of this.natives) native.leave()
  }

  private get host() {
    return new URL(resolveAddress(this.currentAddress), location.href).host
  }

  /** An outside page of this host that is still on its way. */
  awaits(host: string): boolean {
    return isolation(this.currentAddress) !== null && !this.hasLoaded && this.host === host
  }

  /** Some outside page sets out for this host. It may never have loaded, and would pass for the one before. */
  setsOut(host: string) {
    if (isolation(this.currentAddress) !== null && this.shown && this.host !== host) this.leave()
  }

  private isolate() {
    const limits = isolation(this.currentAddress)
    // Camera, microphone and position are the application's; and what fills the screen hides whose page it is.
    this.frame.allow = limits === null ? 'camera; microphone; geolocation; fullscreen; clipboard-write' : ''
    if (limits === null) this.frame.removeAttribute('sandbox')
    else this.frame.setAttribute('sandbox', limits)
  }

  /** What something covers can't be reached by touch, keyboard or screen reader. */
  block(blocked: boolean) {
    if (blocked && !this.element.inert) this.lastFocused = this.page?.document.activeElement ?? null
    this.element.inert = blocked
  }

  /** Goes back to where the user was, unless that would bring up the keyboard over what they are to see. */
  takeFocus() {
    this.frame.focus({ preventScroll: true })
    const element = this.lastFocused as HTMLElement | null
    if (!element?.matches('input, textarea')) element?.focus({ preventScroll: true })
  }

  append(child: WebView) {
    const own = this.stack.own(child)
    own.parent = this
    this.stack.arrange()
  }

  children() {
    return this.stack.views.filter((view) => view.parent === this)
  }

  call(name: string, ...args: (Json | undefined)[]) {
    void this.ask(name, ...args)
  }

  ask(name: string, ...args: (Json | undefined)[]): Promise<Json | undefined> {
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

  /** Runs in the page's own turn, with values of its own realm, and fails into its own error handler. */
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

  /** Listeners of a page that has gone would keep all of its memory. */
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
    if (description.closes) view.on('click', () => this.close())
    this.natives.push(view)
    // A screen reader comes to the title and the back button before the page.
    this.frame.before(view.element)
    return view
  }
}
