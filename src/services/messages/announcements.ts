import { type PagingFields, pagedAction } from '@/app/request/actions'
import type { Announcement } from '@/services/workbench'
import { firstCharacters } from '@/utils/texts'

export interface ListedAnnouncement extends Announcement {
  /** The beginning of the content as plain text. */
  ContentText: string
}

const SUMMARY = 40

/**
 * Returns the beginning of an HTML text as plain text. Parses the text without its tags once more, to decode characters
 * such as "&amp;".
 */
function summaryOf(html: string): string {
  const text = html.replace(/<.+?>/g, '')
  return firstCharacters(new DOMParser().parseFromString(text, 'text/html').body.textContent ?? '', SUMMARY)
}

const load = pagedAction<{ OrderBy: string; HaveRead: boolean }, Announcement>('GetAnnouncementList')

/** Loads the announcements of the user's projects, newest first, including those that he has read. */
export async function GetAnnouncementList(page: PagingFields) {
  const answer = await load({ OrderBy: 'CreateTime DESC', HaveRead: true }, page)
  const Items = answer.Items.map((item): ListedAnnouncement => ({
    ...item,
    ContentText: summaryOf(item.Content ?? ''),
  }))
  return { ...answer, Items }
}
