import { hideBanner, showBanner } from '../host/banner'
import type { Push, PushNotification } from '../types'

const STREAM = '/MORV.Push/Listen'
/** A server that refuses the stream, or a proxy without its server, is asked again after this time. */
const RETRY = 60_000
const ICON = '/icons/icon-192.png'

/** Answers whether anybody has heard it. */
type Raise = (event: 'push' | 'pushtap', payload: string) => boolean

/** The service worker hears the tap on a notification, also when the page sleeps, and passes it on. */
interface Tap {
  tapped: string
}

/** The last tap that nobody has heard yet: it may be what starts the application, long before the phone stands. */
let unheard: string | null = null
let passOn = () => {}

function tap(payload: string) {
  unheard = payload
  passOn()
}

// Browsers without it are told so later.
;(navigator as Partial<Navigator>).serviceWorker?.addEventListener(
  'message',
  ({ data }: MessageEvent<Partial<Tap> | null>) => {
    if (data?.tapped !== undefined) tap(data.tapped)
  },
)

/** The push service of a phone that is a browser: the server holds a stream open to it. */
export class BrowserPush implements Push {
  private asked = false
  private stream: EventSource | null = null

  constructor(
    server: string,
    private readonly id: string,
    private readonly raise: Raise,
  ) {
    this.listen(`${server}${STREAM}?clientID=${encodeURIComponent(id)}`)
    passOn = () => this.passOnTap()
  }

  /** To be tried again whenever somebody may have begun to listen. */
  passOnTap() {
    if (unheard !== null && this.raise('pushtap', unheard)) unheard = null
  }

  clientId() {
    return this.id
  }

  /** A browser allows the question only while it answers a touch. */
  askForNotifications() {
    if (this.asked || !('Notification' in window) || Notification.permission !== 'default') return
    this.asked = true
    void Notification.requestPermission()
  }

  notify({ title, content, payload }: PushNotification) {
    const isBehind = document.visibilityState === 'hidden'
    if (isBehind && 'Notification' in window && Notification.permission === 'granted') {
      void navigator.serviceWorker.ready.then((worker) =>
        worker.showNotification(title, { body: content, data: payload, icon: ICON }),
      )
    } else {
      showBanner({ title, content, tap: () => tap(payload) })
    }
  }

  clearNotifications() {
    hideBanner()
    unheard = null
    void navigator.serviceWorker.ready.then(async (worker) => {
      for (const notification of await worker.getNotifications()) notification.close()
    })
  }

  setBadge(count: number) {
    // Not every browser has icons with numbers, and those that do want the application installed.
    navigator.setAppBadge?.(count).catch(() => undefined)
  }

  /** The server speaks to the latest stream of a phone: a tab that was left must not take the place of the one in use. */
  end() {
    this.stream?.close()
    this.stream = null
  }

  private listen(address: string) {
    const stream = (this.stream = new EventSource(address))
    stream.onmessage = ({ data }: MessageEvent<string>) => this.raise('push', data)
    // It returns by itself after a lost connection, but not after a refusal.
    stream.onerror = () => {
      if (stream.readyState === EventSource.CLOSED) setTimeout(() => this.stream && this.listen(address), RETRY)
    }
  }
}
