import { EventUtil } from '@/app/events'

const OWN = 'draftList'

/** Query for forms that take the route of the page to refresh as `path`. */
export const answerTo = { path: OWN }
/** Query for forms that take the page to refresh as `parent`, and the event to raise there as `call`. */
export const answerBy = { call: EventUtil.ENUMS.REFRESH_LIST, parent: OWN }

export interface DraftPhoto {
  thumb?: string
}

/** A part of a record that has its own photos. */
export interface DraftBranch {
  imgs?: DraftPhoto[] | null
}

export const join = (separator: string, ...parts: (string | false | null | undefined)[]) =>
  parts.filter(Boolean).join(separator)
export const thumbOf = (photos?: DraftPhoto[] | null) => photos?.[0]?.thumb
export const thumbIn = (branches?: DraftBranch[] | null) => thumbOf(branches?.find(({ imgs }) => imgs?.length)?.imgs)
