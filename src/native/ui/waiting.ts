import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import type { WaitingExtras } from './extras'
import { createLayerCloser, openLayer, dialogPageAddress } from './layers'

export interface WaitingHandle {
  setText(text?: string): void
  /** Settles when the layer is out of sight. Further calls do no harm. */
  close(): Promise<void>
  /** Calls the listener when the page or the user closes the layer. */
  onClose(listener: () => void): void
}

/**
 * `clickClose` lets the user close the layer; `showClose` shows the button for it from the start. With `backLeaves` the
 * back key acts on the page, as if there were no layer.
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
    closesWithOpener: true,
  })
  const setText = (newText = '') => layer.call('setText', newText)
  setText(text)
  if (showClose) layer.call('clickCloseHandle')
  return { setText, close: createLayerCloser(layer), onClose: (listener) => void layer.on('close', listener) }
}

/** The open waiting layers of all pages. */
const waitingLayers = () => shell.views.all().filter(({ address }) => address === dialogPageAddress('waiting'))

/** Runs the work under a waiting layer that the user can't close: that of the page, or a new one. */
export async function runUnderLockedWaitingLayer<T>(work: () => Promise<T>): Promise<T> {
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
