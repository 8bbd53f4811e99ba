import { type Animation, type Json, shell, type WebView } from '@shell'
import { EventUtil } from '@/app/events'
import { hash } from '@/utils'
import { pause } from '@/utils/pause'

const SHORTEST_STAY = 500
const GONE = 300

let opened = 0

/** Ids are shared by all web views, several of which may open something in the same millisecond. */
export const stamp = () => hash(`${Date.now()}/${shell.views.current().id}/${++opened}`)

export const pageAddress = (page: string) => `_www/UILiber/${page}.html`

export interface LayerOptions {
  prefix?: string
  bottom?: number
  animation?: Animation
  /** It goes with the page that has opened it. */
  bound?: boolean
}

export function openLayer(page: string, extras: Record<string, Json>, options: LayerOptions = {}): WebView {
  const { prefix = 'loading_webview_', bottom = 0, animation = 'none', bound = false } = options
  const layer = shell.views.create({
    id: prefix + stamp(),
    address: pageAddress(page),
    style: { background: 'transparent', bottom },
    extras,
    layer: true,
    bound,
  })
  layer.on('loaded', () => layer.show(animation))
  return layer
}

/** Closes the layer, but not so soon that it would only flicker; settles when it is out of sight. */
export function layerCloser(layer: WebView): () => Promise<void> {
  const openedAt = Date.now()
  return async () => {
    if (!layer.closed && Date.now() - openedAt < SHORTEST_STAY) await pause(SHORTEST_STAY)
    layer.close()
    await pause(GONE)
  }
}

const UNANSWERED = -1

/** The first answer counts; a page that goes without one, for whatever reason, has answered -1. */
export function openQuestion(page: string, keyPrefix: string, extras: Record<string, Json>, options?: LayerOptions) {
  const key = keyPrefix + stamp()
  const layer = openLayer(page, { ...extras, callbackHandlerKey: key }, options)
  const answer = new Promise<Json>((resolve) => {
    function settle(value: Json) {
      EventUtil.off(key)
      resolve(value)
    }
    EventUtil.on<Json>(key, (_event, value) => settle(value))
    layer.on('close', () => settle(UNANSWERED))
  })
  return { layer, answer }
}
