import { type Page, paged } from '@/app/request/actions'
import type { Announcement } from '@/services/workbench'
import { beginningOf } from '@/utils/texts'

export interface ListedAnnouncement extends Announcement {
  /** The beginning of the content, without its formatting. */
  ContentText: string
  /** There is more than that. */
  isShortened: boolean
}

const SUMMARY = 40

/** What is left without the tags may still hold signs written as "&amp;". */
function summaryOf(html: string) {
  const text = html.replace(/<.+?>/g, '')
  const whole = new DOMParser().parseFromString(text, 'text/html').body.textContent ?? ''
  const ContentText = beginningOf(whole, SUMMARY)
  return { ContentText, isShortened: ContentText !== whole }
}

const load = paged<{ OrderBy: string; HaveRead: boolean }, Announcement>('GetAnnouncementList')

/** The announcements of the user's projects, read or not, the newest first. */
export async function GetAnnouncementList(page: Page) {
  const answer = await load({ OrderBy: 'CreateTime DESC', HaveRead: true }, page)
  const Items = answer.Items.map((item): ListedAnnouncement => ({ ...item, ...summaryOf(item.Content ?? '') }))
  return { ...answer, Items }
}
