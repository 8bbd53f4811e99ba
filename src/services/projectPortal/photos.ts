import { type Page, paged } from '@/app/request/actions'
import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import { withPlaces } from './places'
import type { AcceptancePhoto } from './records'

/**
 * Selects photos by building, unit and process item. The floor diagram passes these fields to the page with the photos.
 */
export interface PhotoWish {
  BuildingID: string
  BuidingUnitID: string
  ProcessAcceptanceItemID: string
}

export type PlacedPhoto = AcceptancePhoto & { place: number }

const photoPage = paged<PhotoWish, AcceptancePhoto>('GetProcessAcceptancePointImgDetailsList')

export const acceptancePhotoService = {
  async GetProcessAcceptancePointImgDetailsList(wish: PhotoWish, page: Page) {
    const answer = await photoPage(wish, page)
    return { ...answer, Items: withPlaces(answer.Items, page) }
  },
}

export const addressOf = ({ FileUrl }: Pick<AcceptancePhoto, 'FileUrl'>) => ApplicationEx.fillSourceHost(FileUrl)
export const tileOf = (photo: Pick<AcceptancePhoto, 'FileUrl'>) =>
  ApplicationEx.getPublicThumbnail(addressOf(photo), PublicThumbEnum.size_200)
