import { watch } from 'vue'
import { useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { type List, useList, useSelection } from '@/components/list'
import { NativeUtil } from '@/native'
import { type AlbumPhoto, readAlbumPhotos } from '@/services/album'

/** The event with which the page of a photo reports a change to the album. */
export const PHOTO_CHANGE_CALL_KEY = '_p_i_p_c_c_k_'

/** The numbers are the `CreateTime` of photos, which serves as their id. */
export type PhotoChange = { deleteItem: number } | { updateItem: number } | { selectedData: number[] }

/** A photo with the address of its thumbnail. Pages that ask for photos receive objects of this type. */
export interface DisplayedPhoto extends AlbumPhoto {
  thumbSrc: string
  _checked?: boolean
}

const PAGE_SIZE = 50

const shown = (photo: AlbumPhoto): DisplayedPhoto => ({
  ...photo,
  thumbSrc: NativeUtil.transformUriToPlusLocal(photo.thumb ?? ''),
})

/** Creates missing stamps and thumbnails, one photo after another, while the album is already in sight. */
async function completeLayers(list: List<DisplayedPhoto>, photos: readonly AlbumPhoto[]) {
  for (const photo of photos.filter(({ foreground, thumb }) => !foreground || !thumb)) {
    try {
      list.patch(photo.CreateTime, shown(await NativeUtil.completePhoto(photo)))
    } catch (error) {
      logFailure(error)
    }
  }
}

/** The photos of the album and which of them are ticked. The page of a photo can change both. */
export function usePhotoAlbum() {
  /**
   * Photos that the list hides until it is refreshed: on the page of a photo, the user has deleted them or used them in
   * a record. Photos used in a draft are still in the album.
   */
  const gone = new Set<number>()
  const list = useList<DisplayedPhoto>({
    id: 'CreateTime',
    failure: '读取相册失败',
    pageSize: PAGE_SIZE,
    async load(_query, { PageNumber, PageSize }) {
      const photos = (await readAlbumPhotos()).filter(({ CreateTime }) => !gone.has(CreateTime))
      const page = photos.slice((PageNumber - 1) * PageSize, PageNumber * PageSize)
      void completeLayers(list, page)
      return {
        Items: page.map(shown),
        CurrentPage: PageNumber,
        TotalPages: Math.ceil(photos.length / PageSize),
        TotalItems: photos.length,
      }
    },
  })
  const selection = useSelection(list)
  /** The photos that the user has ticked on the page of a photo. The list loads more until it can tick them all. */
  let sought: ReadonlySet<number> | null = null

  function tickSought() {
    if (!sought) return
    const wanted = sought
    const different = list.rows.filter((photo) => selection.has(photo) !== wanted.has(photo.CreateTime))
    for (const photo of different) selection.toggle(photo)
    if (selection.rows.length < wanted.size && list.hasMore) list.loadMore()
    else sought = null
  }
  watch(() => list.rows.length, tickSought, { flush: 'post' })

  /**
   * Shows an edited photo. Its files may keep their names, so the time is added to the address to avoid an old copy.
   */
  async function showAnew(CreateTime: number) {
    const photo = (await readAlbumPhotos()).find((each) => each.CreateTime === CreateTime)
    if (!photo) return
    const entry = shown(await NativeUtil.completePhoto(photo))
    list.patch(CreateTime, { ...entry, thumbSrc: `${entry.thumbSrc}?v=${Date.now()}` })
  }

  function change(_event: unknown, made: PhotoChange) {
    if ('deleteItem' in made) {
      gone.add(made.deleteItem)
      list.remove(made.deleteItem)
    } else if ('updateItem' in made) void showAnew(made.updateItem)
    else if ('selectedData' in made) {
      sought = new Set(made.selectedData)
      tickSought()
    }
  }
  useEvent(PHOTO_CHANGE_CALL_KEY, change)

  function refresh() {
    gone.clear()
    list.refresh()
  }

  return { list, selection, refresh }
}
