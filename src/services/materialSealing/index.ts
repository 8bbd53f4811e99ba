import { pictureWithThumbnail } from '@/app/objectStorage'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { dayText } from '@/utils'
import type { MaterialSealing, SealingFilter, SealingRecord, SealingToSave } from './records'

export * from './records'

/** Event by which a page that has changed a sealed sample makes the page behind it reload. */
export const SAMPLE_REFRESH_KEY = '_refresh_list_'

const getPage = pagedAction<SealingFilter, MaterialSealing>('MaterialSealingGetPage')
const getModel = serverAction<string, SealingRecord>('GetMaterialSealingModel')

const listed = (sample: MaterialSealing) => ({
  ...sample,
  thumb: pictureWithThumbnail(sample.ImgUrl).thumb,
  MaterialSealTimeText: dayText(sample.MaterialSealTime),
})
export type ListedSealing = ReturnType<typeof listed>

export async function MaterialSealingGetPage(wish: SealingFilter, page: PagingFields) {
  const answer = await getPage(wish, page)
  return { ...answer, Items: answer.Items.map(listed) }
}

export async function GetMaterialSealingModel(id: string) {
  const { MaterialSealing, MaterialSealingImagesList } = await getModel(id)
  return {
    MaterialSealing: { ...MaterialSealing, MaterialSealTime: dayText(MaterialSealing.MaterialSealTime) },
    MaterialSealingImagesList: (MaterialSealingImagesList ?? []).map((image) => ({
      ...image,
      ...pictureWithThumbnail(image.FileUrl),
    })),
  }
}

export const CreateMaterialSealing = serverAction<SealingToSave>('CreateMaterialSealing')
export const UpdateMaterialSealing = serverAction<SealingToSave>('UpdateMaterialSealing')
