import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { PHOTO_CHANGE_CALL_KEY, usePhotoAlbum } from './album'

const photos = Array.from({ length: 120 }, (_, index) => ({
  CreateTime: 1000 - index,
  source: `${index}.jpg`,
  foreground: 'stamp',
  thumb: 'thumb',
}))
vi.mock('@/services/album', () => ({ readAlbumPhotos: () => Promise.resolve([...photos]) }))

it('a photo that was used in a draft is left out of the album until the next refresh', async () => {
  memoryPhone.reset()
  let album!: ReturnType<typeof usePhotoAlbum>
  const app = createApp({
    setup() {
      album = usePhotoAlbum()
    },
    render: () => null,
  })
  app.mount(document.createElement('div'))
  const { list, refresh } = album
  const shown = () => list.rows.map(({ CreateTime }) => CreateTime)
  const times = photos.map(({ CreateTime }) => CreateTime)
  await vi.waitFor(() => expect(shown()).toEqual(times.slice(0, 50)))
  const gone = [times[2]!, times[60]!]
  for (const deleteItem of gone) EventUtil.trigger(PHOTO_CHANGE_CALL_KEY, { deleteItem })
  while (list.hasMore) {
    list.loadMore()
    await vi.waitFor(() => expect(list.state).toBe('ready'))
  }
  expect(shown()).toEqual(times.filter((time) => !gone.includes(time)))
  refresh()
  await vi.waitFor(() => expect(shown()).toEqual(times.slice(0, 50)))
  app.unmount()
})
