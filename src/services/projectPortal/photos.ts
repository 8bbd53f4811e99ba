/*
 * Loads pages of acceptance photos and derives from a photo's `FileUrl` the address of the full
 * picture or of its thumbnail. Rows get their index before they leave the service.
 */
import { type PagingFields, pagedAction } from '@/app/request/actions'
import { ApplicationEx, PublicThumbEnum } from '@/app/objectStorage'
import { withListIndexes } from './places'
import type { AcceptancePhoto } from './records'

/**
 * Selects photos by building, unit and process item. The floor diagram passes these fields to the page with the photos.
 */
export interface AcceptancePhotoFilter {
  BuildingID: string
  BuidingUnitID: string
  ProcessAcceptanceItemID: string
}

/**
 * `place` runs on across pages: with 20 rows a page, the first photo of page 2 has 20.
 */
export type IndexedAcceptancePhoto = AcceptancePhoto & { place: number }

const photoPage = pagedAction<AcceptancePhotoFilter, AcceptancePhoto>('GetProcessAcceptancePointImgDetailsList')

export const acceptancePhotoService = {
  async GetProcessAcceptancePointImgDetailsList(wish: AcceptancePhotoFilter, page: PagingFields) {
    const answer = await photoPage(wish, page)
    return { ...answer, Items: withListIndexes(answer.Items, page) }
  },
}

export const acceptancePhotoAddress = ({ FileUrl }: Pick<AcceptancePhoto, 'FileUrl'>) =>
  ApplicationEx.fillSourceHost(FileUrl)
/**
 * The host is filled in first, because the thumbnail is derived from the complete address.
 */
export const acceptancePhotoThumbnail = (photo: Pick<AcceptancePhoto, 'FileUrl'>) =>
  ApplicationEx.getPublicThumbnail(acceptancePhotoAddress(photo), PublicThumbEnum.size_200)
