/*
 * Feeds `uploadPhotos` made-up progress reports, and checks which of them become a text.
 */
import { expect, it, vi } from 'vitest'
import { NativeUtil } from '@/native'
import '../../tests/support/memoryPhone'
import { uploadPhotos } from './photoUpload'

it('no progress is reported for photos of unknown size', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockImplementation((_, progress) => {
    for (const [uploaded, total] of [
      [0, 0],
      [1, 3],
      [5, 0],
    ] as const)
      progress?.({ now: 1, count: 2, uploaded, total })
    return Promise.resolve([])
  })
  const told: string[] = []
  await uploadPhotos([], (progress) => told.push(progress), '头像')
  // Just `[1, 3]` has a total above 0: (1 + 1/3) / 2 gives 66.67%.
  expect(told).toEqual(['正在上传头像66.67%'])
})
