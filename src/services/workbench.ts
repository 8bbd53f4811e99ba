import { shell } from '@shell'
import { post } from '@/app/request'
import { listOf, request } from '@/app/request/actions'
import { Utils } from '@/utils'
import { inOneForm } from '@/utils/oneForm'

export interface Announcement {
  AnnouncementID: string
  AnnouncementName: string
  /** Rich text, as HTML. */
  Content: string
  CreateTime: string
}

/** What the server tells a user about work that concerns him. */
export interface Message {
  PullID: string
  /** Decides the page that shows the record; it may arrive as text. */
  Code: number | string
  /** The key of the business record. */
  ID: string
  /** The type of document, where the message is about one. */
  Type?: number | string
  ProjectID?: string
  ProjectName?: string
  Title: string
  MsgContent: string
  Time: string
  FillEimension?: number | string
  InfoGetTemplateID?: string
  ISRead: boolean
  /** "front" on what arrived while the application ran. */
  note?: string
}

export const AnnouncementGetMyUnReadAnnouncement = request<
  Announcement[] | null,
  { PostContent: { ProjectID: string } }
>('AnnouncementGetMyUnReadAnnouncement')

export const AnnouncementSetRead = request<unknown, { PostContent: string }>('AnnouncementSetRead')

export const GetAnnouncementDetail = request<{ AnnouncementModel: Announcement }, { PostContent: string }>(
  'GetAnnouncementDetail',
)

/** Succeeds with a login that holds, renewed where it had expired. */
export const AccountCheckLogin = () => post<unknown>('AccountCheckLogin')

/** Pushes go to this phone from now on. */
export const AccountClientIDLogin = request<unknown, { PostContent: string }>('AccountClientIDLogin')

/** Reports messages as read, by their `PullID`. */
export const BatchUpdateAppReturnStatus = request<unknown, { PostContent: string[] }>('BatchUpdateAppReturnStatus')

/** Whether the user has already filled in this task of an information collection. */
export const InfoGetFillVerificationFill = request<boolean, { PostContent: string }>('InfoGetFillVerificationFill')

const getUnread = listOf<object, string>('GetMyNoStatusList')

/** The messages that the server still holds as unread; each travels as JSON text. */
export async function GetMyNoStatusList(): Promise<Message[]> {
  const texts = await getUnread({})
  return texts.flatMap(readMessage)
}

/** One that can't be read keeps no other from arriving. */
function readMessage(text: string): Message[] {
  try {
    return [{ ...inOneForm(JSON.parse(text) as Omit<Message, 'ISRead'>), ISRead: false }]
  } catch (error) {
    Utils.showErrorTips(error, 'GetMyNoStatusList')
    return []
  }
}

/** Most pages that use this service never synchronise. */
export const desktopSyncHandler = async (progress: (percent: number) => void) =>
  (await import('./quickSync')).desktopSyncHandler(progress)

const OLD_TABLES = [
  't_issues',
  't_local_issues',
  't_local_issue_reply',
  't_activities',
  't_measure',
  't_local_measure',
  't_checkitem',
  't_building',
  't_paragraph',
  't_employees',
  't_project',
  't_local_process_item',
  't_process_item',
  't_process_mark',
  't_inspection',
  't_message',
  't_work_process_item',
  't_acceptance_check_point',
  't_acceptance_point_data',
  't_acceptance_point_cache',
  't_acceptance_draft_item',
  't_acceptance_info',
  't_acceptance_status',
  't_acceptance_sample',
  't_measure_offline',
  't_group',
  't_image_map',
  't_debug_log',
]
const OLD_KEYS = Array.from({ length: 19 }, (_, number) => `p_${number}`)

/** Removes what the application's forerunner has left on the phone, all files included. */
export async function clearOldCache(): Promise<void> {
  try {
    await shell.database.run(OLD_TABLES.map((table) => ({ sql: `DROP TABLE IF EXISTS "${table}"` })))
    await shell.files.remove('_downloads')
    await shell.files.remove('_doc')
    for (const key of OLD_KEYS) shell.storage.remove(key)
  } catch (error) {
    Utils.showErrorTips(error, 'clearOldCache')
  }
}
