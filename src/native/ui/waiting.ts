import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import type { WaitingExtras } from './extras'
import { layerCloser, openLayer, pageAddress } from './layers'

export interface WaitingHandle {
  setText(text?: string): void
  /** Settles when the layer is out of sight; closing it again does no harm. */
  close(): Promise<void>
  /** Also when the user puts the layer away. */
  onClose(listener: () => void): void
}

/**
 * With `clickClose` the user may put the layer away; `showClose` offers the button for it from the start. With
 * `backLeaves` the back key means the page, as if nothing lay over it.
 */
export function showWaiting(
  text = '',
  clickClose = true,
  showClose = false,
  { backLeaves = false } = {},
): WaitingHandle {
  const backEvent = backLeaves ? EventUtil.ENUMS.BACK_BUTTON : null
  const layer = openLayer('waiting', { clickClose, backEvent } satisfies WaitingExtras, {
    animation: 'fade-in',
    bound: true,
  })
  const setText = (newText = '') => layer.call('setText', newText)
  setText(text)
  if (showClose) layer.call('clickCloseHandle')
  return { setText, close: layerCloser(layer), onClose: (listener) => void layer.on('close', listener) }
}

/** Whichever page opened them. */
const waitingLayers = () => shell.views.all().filter(({ address }) => address === pageAddress('waiting'))

/** Nobody can put the page's waiting layer away while the work runs; a page without one gets one. */
export async function whileHeld<T>(work: () => Promise<T>): Promise<T> {
  const page = shell.views.current()
  const layers = waitingLayers().filter(({ opener }) => opener === page)
  const ownLayer = layers.length ? undefined : showWaiting('', false)
  for (const layer of layers) layer.call('hold', true)
  try {
    return await work()
  } finally {
    for (const layer of layers) layer.call('hold', false)
    void ownLayer?.close()
  }
}

export function closeWating() {
  for (const layer of waitingLayers()) layer.close()
}
