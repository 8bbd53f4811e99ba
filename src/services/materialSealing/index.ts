import { pictureAt } from '@/app/objectStorage'
import { action, type Page, paged } from '@/app/request/actions'
import { dayText } from '@/utils'
import type { MaterialSealing, SealingFilter, SealingRecord, SentSealing } from './records'

export * from './records'

/** Event by which a page that has changed a sealed sample makes the page behind it reload. */
export const SAMPLE_REFRESH_KEY = '_refresh_list_'

const getPage = paged<SealingFilter, MaterialSealing>('MaterialSealingGetPage')
const getModel = action<string, SealingRecord>('GetMaterialSealingModel')

const listed = (sample: MaterialSealing) => ({
  ...sample,
  thumb: pictureAt(sample.ImgUrl).thumb,
  MaterialSealTimeText: dayText(sample.MaterialSealTime),
})
export type ListedSealing = ReturnType<typeof listed>

export async function MaterialSealingGetPage(wish: SealingFilter, page: Page) {
  const answer = await getPage(wish, page)
  return { ...answer, Items: answer.Items.map(listed) }
}

export async function GetMaterialSealingModel(id: string) {
  const { MaterialSealing, MaterialSealingImagesList } = await getModel(id)
  return {
    MaterialSealing: { ...MaterialSealing, MaterialSealTime: dayText(MaterialSealing.MaterialSealTime) },
    MaterialSealingImagesList: (MaterialSealingImagesList ?? []).map((image) => ({
      ...image,
      ...pictureAt(image.FileUrl),
    })),
  }
}

export const CreateMaterialSealing = action<SentSealing>('CreateMaterialSealing')
export const UpdateMaterialSealing = action<SentSealing>('UpdateMaterialSealing')
