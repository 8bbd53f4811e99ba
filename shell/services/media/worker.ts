import { openFileStore } from '../files'
import { composePictures } from './drawing'
import type { DrawingAnswer, DrawingOrder } from './protocol'

declare const self: {
  onmessage: (event: MessageEvent<DrawingOrder>) => Promise<void>
}

const files = openFileStore()

async function answer({ layers, versions }: DrawingOrder): Promise<DrawingAnswer> {
  try {
    return { pictures: await composePictures(await files, layers, versions) }
  } catch (error) {
    const { name, message } = error as Error
    return { failure: { name, message } }
  }
}

self.onmessage = async ({ data, ports }) => ports[0]!.postMessage(await answer(data))
