import { hideBanner, showBanner } from '../host/banner'
import type { Push, PushNotification } from '../types'

const STREAM = '/MORV.Push/Listen'
/** In ms. A server that has refused the stream is asked again after this time. */
const RETRY = 60_000
const ICON = '/logo/icon-192.png'

/** Raises an event in the web views. Returns false when none of them listens. */
type Raise = (event: 'push' | 'pushtap', payload: string) => boolean

/** Message from the service worker: the user has tapped a notification. */
interface Tap {
  tapped: string
}

/** The payload of a tapped notification that no web view has received yet: the tap may have started the application. */
let unheard: string | null = null
let passOn = () => {}

function tap(payload: string) {
  unheard = payload
  passOn()
}

// Some browsers lack service workers. A notice at the start tells their users.
;(navigator as Partial<Navigator>).serviceWorker?.addEventListener(
  'message',
  ({ data }: MessageEvent<Partial<Tap> | null>) => {
    if (data?.tapped !== undefined) tap(data.tapped)
  },
)

/** Push service for browsers: the server sends messages through a stream that stays open. */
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

  /** Passes the last tap to the web views. Called again whenever a view may have begun to listen. */
  passOnTap() {
    if (unheard !== null && this.raise('pushtap', unheard)) unheard = null
  }

  clientId() {
    return this.id
  }

  /** Asks the user to allow notifications. Call this while handling a tap: browsers allow the question only then. */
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
    // Only some browsers can show a number on the icon, and only if the application is installed.
    navigator.setAppBadge?.(count).catch(() => undefined)
  }

  /**
   * Closes the stream. The server sends to a phone's newest stream, and an old tab that connects again would take the
   * messages from the tab in use.
   */
  end() {
    this.stream?.close()
    this.stream = null
  }

  private listen(address: string) {
    const stream = (this.stream = new EventSource(address))
    stream.onmessage = ({ data }: MessageEvent<string>) => this.raise('push', data)
    // The browser connects again after a lost connection, but not after a refusal.
    stream.onerror = () => {
      if (stream.readyState === EventSource.CLOSED) setTimeout(() => this.stream && this.listen(address), RETRY)
    }
  }
}
