import { shell } from '@shell'
import { post } from '@/app/request'
import { listAction, wholeRequestAction } from '@/app/request/actions'
import { logHandledError } from '@/utils'
import { normalizeServerValues } from '@/utils/oneForm'

export interface Announcement {
  AnnouncementID: string
  AnnouncementName: string
  /** Rich text, as HTML. */
  Content: string
  CreateTime: string
}

/** A message from the server about a business record that concerns the user. */
export interface Message {
  PullID: string
  /** The kind of message, which decides the page that opens. May arrive as text. */
  Code: number | string
  /** Id of the business record that the message is about. */
  ID: string
  /** The type of the document, if the message is about a document under approval. */
  Type?: number | string
  ProjectID?: string
  ProjectName?: string
  Title: string
  MsgContent: string
  Time: string
  FillEimension?: number | string
  InfoGetTemplateID?: string
  ISRead: boolean
  /** "front" if the application has received the message as a push and shown a notification itself. */
  note?: string
}

export const AnnouncementGetMyUnReadAnnouncement = wholeRequestAction<
  Announcement[] | null,
  { PostContent: { ProjectID: string } }
>('AnnouncementGetMyUnReadAnnouncement')

export const AnnouncementSetRead = wholeRequestAction<unknown, { PostContent: string }>('AnnouncementSetRead')

export const GetAnnouncementDetail = wholeRequestAction<{ AnnouncementModel: Announcement }, { PostContent: string }>(
  'GetAnnouncementDetail',
)

/** Checks the login, and renews an expired one. Throws if there is no valid login or no network. */
export const AccountCheckLogin = () => post<unknown>('AccountCheckLogin')

/** Takes the phone's client id of the push service. From now on the server sends the user's pushes to this phone. */
export const AccountClientIDLogin = wholeRequestAction<unknown, { PostContent: string }>('AccountClientIDLogin')

/** Reports messages as read, by their `PullID`. */
export const BatchUpdateAppReturnStatus = wholeRequestAction<unknown, { PostContent: string[] }>(
  'BatchUpdateAppReturnStatus',
)

/** Takes the id of an information collection, and returns whether the user has already filled it in. */
export const InfoGetFillVerificationFill = wholeRequestAction<boolean, { PostContent: string }>(
  'InfoGetFillVerificationFill',
)

const getUnread = listAction<object, string>('GetMyNoStatusList')

/** Loads the messages that are unread on the server, which sends each as JSON text. */
export async function GetMyNoStatusList(): Promise<Message[]> {
  const texts = await getUnread({})
  return texts.flatMap(parseMessage)
}

/** Parses a message. Returns an empty list for an unreadable one, so that the others still arrive. */
function parseMessage(text: string): Message[] {
  try {
    return [{ ...normalizeServerValues(JSON.parse(text) as Omit<Message, 'ISRead'>), ISRead: false }]
  } catch (error) {
    logHandledError(error, 'GetMyNoStatusList')
    return []
  }
}

/** Loads the code of the synchronisation only when it is needed: most pages that use this module never synchronise. */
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

/**
 * Removes the tables and storage keys of the application's predecessor, and all files that the application has stored,
 * also those of the album and unsent photos.
 */
export async function clearOldCache(): Promise<void> {
  try {
    await shell.database.run(OLD_TABLES.map((table) => ({ sql: `DROP TABLE IF EXISTS "${table}"` })))
    await shell.files.remove('_downloads')
    await shell.files.remove('_doc')
    for (const key of OLD_KEYS) shell.storage.remove(key)
  } catch (error) {
    logHandledError(error, 'clearOldCache')
  }
}
