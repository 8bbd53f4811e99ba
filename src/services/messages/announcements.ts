import { type PagedResult, post, type RequestFields } from '@/app/request'
import type { Announcement } from '@/services/workbench'

export interface ListedAnnouncement extends Announcement {
  /** The beginning of the content, without its formatting. */
  ContentText: string
}

const SUMMARY = 40
const ENDS_LINE = /<\/(p|div|li|tr|h\d)>|<br/gi

function summaryOf(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replace(ENDS_LINE, ' $&'), 'text/html')
  return (body.textContent ?? '').replace(/\s+/g, ' ').trim().slice(0, SUMMARY)
}

/** The announcements of the user's projects, read or not, the newest first. */
export async function GetAnnouncementList(
  page: Pick<RequestFields, 'PageNumber' | 'PageSize'>,
): Promise<PagedResult<ListedAnnouncement>> {
  const { PostContent: answer } = await post<PagedResult<Announcement>>('GetAnnouncementList', {
    ...page, PostContent: { OrderBy: 'CreateTime DESC', HaveRead: true },
  })
  return { ...answer, Items: answer.Items.map((item) => ({ ...item, ContentText: summaryOf(item.Content ?? '') })) }
}
