import { type Animation, type Json, shell, type WebView } from '@shell'
import { EventUtil } from '@/app/events'
import { hash } from '@/utils'
import { pause } from '@/utils/pause'

const SHORTEST_STAY = 500
const GONE = 300

let opened = 0

/** A text that is unique among all web views, for their ids. Several may open a layer in the same millisecond. */
export const createUniqueId = () => hash(`${Date.now()}/${shell.views.current().id}/${++opened}`)

export const dialogPageAddress = (page: string) => `_www/UILiber/${page}.html`

export interface LayerOptions {
  prefix?: string
  bottom?: number
  animation?: Animation
  /** Closes the layer together with the page that has opened it. */
  closesWithOpener?: boolean
}

export function openLayer(page: string, extras: Record<string, Json>, options: LayerOptions = {}): WebView {
  const { prefix = 'loading_webview_', bottom = 0, animation = 'none', closesWithOpener = false } = options
  const layer = shell.views.create({
    id: prefix + createUniqueId(),
    address: dialogPageAddress(page),
    style: { background: 'transparent', bottom },
    extras,
    layer: true,
    closesWithOpener,
  })
  layer.on('loaded', () => layer.show(animation))
  return layer
}

/**
 * Returns a function that closes the layer and settles when it is out of sight. A layer that has only just opened stays
 * a moment longer, so that it doesn't flicker.
 */
export function createLayerCloser(layer: WebView): () => Promise<void> {
  const openedAt = Date.now()
  return async () => {
    if (!layer.closed && Date.now() - openedAt < SHORTEST_STAY) await pause(SHORTEST_STAY)
    layer.close()
    await pause(GONE)
  }
}

const UNANSWERED = -1

/** Opens a dialog page. `answer` is the user's first answer, or -1 when the dialog closes without one. */
export function openDialogForAnswer(
  page: string,
  keyPrefix: string,
  extras: Record<string, Json>,
  options?: LayerOptions,
) {
  const key = keyPrefix + createUniqueId()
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
