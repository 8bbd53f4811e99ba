import { EventUtil } from '@/app/events'

const OWN = 'draftList'

/** What a form is told that answers the list of drafts by a page's route. */
export const answerTo = { path: OWN }
/** The same where it answers by an event in that page. */
export const answerBy = { call: EventUtil.ENUMS.REFRESH_LIST, parent: OWN }

export interface DraftPhoto {
  thumb?: string
}

/** A part of a record with photos of its own. */
export interface DraftBranch {
  imgs?: DraftPhoto[] | null
}

export const join = (separator: string, ...parts: (string | false | null | undefined)[]) =>
  parts.filter(Boolean).join(separator)
export const thumbOf = (photos?: DraftPhoto[] | null) => photos?.[0]?.thumb
export const thumbIn = (branches?: DraftBranch[] | null) => thumbOf(branches?.find(({ imgs }) => imgs?.length)?.imgs)
