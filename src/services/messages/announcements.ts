import { type Page, paged } from '@/app/request/actions'
import type { Announcement } from '@/services/workbench'
import { beginningOf } from '@/utils/texts'

export interface ListedAnnouncement extends Announcement {
  /** The beginning of the content, without its formatting. */
  ContentText: string
}

const SUMMARY = 40

/** What is left without the tags may still hold signs written as "&amp;". */
function summaryOf(html: string): string {
  const text = html.replace(/<.+?>/g, '')
  return beginningOf(new DOMParser().parseFromString(text, 'text/html').body.textContent ?? '', SUMMARY)
}

const load = paged<{ OrderBy: string; HaveRead: boolean }, Announcement>('GetAnnouncementList')

/** The announcements of the user's projects, read or not, the newest first. */
export async function GetAnnouncementList(page: Page) {
  const answer = await load({ OrderBy: 'CreateTime DESC', HaveRead: true }, page)
  const Items = answer.Items.map((item): ListedAnnouncement => ({
    ...item,
    ContentText: summaryOf(item.Content ?? ''),
  }))
  return { ...answer, Items }
}
