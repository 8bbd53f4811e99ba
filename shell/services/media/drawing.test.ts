/*
 * Makes only the encoding step fail, with stubs for the browser's bitmap and canvas, and checks
 * which error reaches the caller of `composePictures`.
 */
import { expect, it, vi } from 'vitest'
import type { Files } from '../../types'
import { composePictures } from './drawing'

it('drawing without enough memory fails with an error that tells so, not with that of a broken picture', async () => {
  const context = { fillRect: vi.fn(), drawImage: vi.fn() }
  const encoding = new DOMException('Encoding of the source image has failed.', 'EncodingError')
  vi.stubGlobal('createImageBitmap', () => Promise.resolve({ width: 40, height: 30, close: vi.fn() }))
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      getContext = () => context
      convertToBlob = () => Promise.reject(encoding)
    },
  )
  // An empty `Files` is enough: the layer is a blob, and encoding fails before anything is
  // written.
  const drawing = composePictures({} as Files, [new Blob(['x'])], [{ path: 'photo.jpg' }])
  await expect(drawing).rejects.toMatchObject({ name: 'NotReadableError', message: '手机内存不足，无法处理图片' })
  vi.unstubAllGlobals()
})
