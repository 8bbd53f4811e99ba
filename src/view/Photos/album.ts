import { onScopeDispose } from 'vue'
import { EventUtil } from '@/app/events'
import { pagePath } from '@/app/pagePath'
import { type List, useList, useSelection } from '@/components/list'
import { NativeUtil } from '@/native'
import { type AlbumPhoto, albumPhotos } from '@/services/album'
import { Utils } from '@/utils'
import { PHOTO_CHANGE_CALL_KEY, type PhotoChange } from './changes'

/** Photos whose stamp or thumbnail the phone still owes get them one after another, while the album is in sight. */
async function completeLayers(list: List<AlbumPhoto>, photos: readonly AlbumPhoto[]) {
  for (const photo of photos.filter(({ foreground, thumb }) => !foreground || !thumb)) {
    try {
      list.patch(photo.CreateTime, await NativeUtil.completePhoto(photo))
    } catch (error) {
      Utils.showErrorTips(error, pagePath())
    }
  }
}

/** The album and the ticks on its photos, both of which the page of one photo may change. */
export function useAlbum() {
  const list = useList<AlbumPhoto>({
    id: 'CreateTime',
    failure: '读取相册失败',
    async load() {
      const photos = await albumPhotos()
      void completeLayers(list, photos)
      return photos
    },
  })
  const selection = useSelection(list)

  function tickOnly(times: number[]) {
    const wanted = new Set(times)
    const different = list.rows.filter((photo) => selection.has(photo) !== wanted.has(photo.CreateTime))
    for (const photo of different) selection.toggle(photo)
  }

  function change(_event: unknown, made: PhotoChange) {
    if ('deleteItem' in made) list.remove(made.deleteItem)
    else if ('updateItem' in made) list.patch(made.updateItem.CreateTime, made.updateItem)
    else if ('selectedData' in made) tickOnly(made.selectedData)
  }
  EventUtil.on(PHOTO_CHANGE_CALL_KEY, change)
  onScopeDispose(() => EventUtil.off(PHOTO_CHANGE_CALL_KEY, change))

  return { list, selection }
}
