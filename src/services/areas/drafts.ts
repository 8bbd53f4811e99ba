import { EventUtil } from '@/app/events'

const OWN = 'draftList'

/** Makes a form refresh the list of drafts. For forms that read the route of the page to refresh from `path`. */
export const draftListPathQuery = { path: OWN }
/** Makes a form refresh the list of drafts. For forms that raise the event `call` in the page `parent`. */
export const draftListEventQuery = { call: EventUtil.ENUMS.REFRESH_LIST, parent: OWN }

export interface DraftPhoto {
  thumb?: string
}

/** A part of a record that has its own photos. */
export interface DraftPhotoGroup {
  imgs?: DraftPhoto[] | null
}

export const joinFilledTexts = (separator: string, ...parts: (string | false | null | undefined)[]) =>
  parts.filter(Boolean).join(separator)
export const firstThumbnail = (photos?: DraftPhoto[] | null) => photos?.[0]?.thumb
export const firstThumbnailInGroups = (branches?: DraftPhotoGroup[] | null) =>
  firstThumbnail(branches?.find(({ imgs }) => imgs?.length)?.imgs)
