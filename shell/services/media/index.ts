import type { Files } from '../../types'
import { detectFileType, UNKNOWN_FILE_TYPE } from '../fileTypes'
import { phoneFileAddress, phoneFilePath } from './addresses'
import { pickFiles } from './picker'
import type { DrawingAnswer, DrawingOrder } from './protocol'
import type { Media, PictureVersion, StoredPicture } from './types'
import { videoDuration } from './video'

type Draw = Media['composePictures']

function workerDraw(): Draw {
  let worker: Worker | null = null
  const waiting = new Set<(answer: DrawingAnswer) => void>()
  function start() {
    const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' })
    started.addEventListener('error', () => {
      worker = null
      for (const answer of waiting) answer({ failure: { name: 'AbortError', message: '图片处理中断，请重试' } })
    })
    return started
  }
  const ask = (order: DrawingOrder) =>
    new Promise<DrawingAnswer>((resolve) => {
      const { port1, port2 } = new MessageChannel()
      const answer = (given: DrawingAnswer) => {
        port1.close()
        waiting.delete(answer)
        resolve(given)
      }
      waiting.add(answer)
      port1.onmessage = ({ data }: MessageEvent<DrawingAnswer>) => answer(data)
      worker ??= start()
      worker.postMessage(order, [port2])
    })
  return async (layers, versions) => {
    const answer = await ask({ layers, versions })
    if ('pictures' in answer) return answer.pictures
    throw Object.assign(new Error(answer.failure.message), { name: answer.failure.name })
  }
}

/**
 * Records a video. Some phones let the user choose any file instead: throws if that isn't a video. A file of unknown
 * type counts as a video if the browser can tell its duration.
 */
async function recordVideo(): Promise<File | null> {
  const [file] = (await pickFiles({ accept: 'video/*', capture: true })) ?? []
  if (!file) return null
  const type = await detectFileType(file)
  if (type.startsWith('video/') || (type === UNKNOWN_FILE_TYPE && (await videoDuration(file)) !== null)) return file
  throw Object.assign(new Error('视频已损坏或格式不受支持，请重试'), { name: 'EncodingError' })
}

/** For older browsers, which can't draw in a worker. */
async function pageDraw(files: Files, layers: readonly (string | Blob)[], versions: readonly PictureVersion[]) {
  const { composePictures } = await import('./drawing')
  return composePictures(files, layers, versions)
}

/** The time stored in the file, if it lies after the opening of the camera; otherwise the present time. */
function timeTaken({ lastModified }: File, openedAt: number): number {
  const now = Date.now()
  return lastModified >= openedAt && lastModified <= now ? lastModified : now
}

export function createBrowserMedia(files: Files): Media {
  const draw: Draw =
    typeof OffscreenCanvas === 'undefined'
      ? (layers, versions): Promise<StoredPicture[]> => pageDraw(files, layers, versions)
      : workerDraw()
  return {
    async takePicture() {
      const openedAt = Date.now()
      const [file] = (await pickFiles({ accept: 'image/*', capture: true })) ?? []
      return file ? { file, time: timeTaken(file, openedAt) } : null
    },
    choosePictures: (multiple) => pickFiles({ accept: 'image/*', multiple }),
    recordVideo,
    videoDuration,
    composePictures: draw,
    phoneFileAddress,
    phoneFilePath,
  }
}
