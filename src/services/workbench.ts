import { post, type RequestFields } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { Utils } from '@/utils'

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
}

async function answerOf<T>(key: EndpointKey, fields?: RequestFields): Promise<T> {
  return (await post<T>(key, fields)).PostContent
}

export const AnnouncementGetMyUnReadAnnouncement = (fields: { PostContent: { ProjectID: string } }) =>
  answerOf<Announcement[]>('AnnouncementGetMyUnReadAnnouncement', fields)

export const AnnouncementSetRead = (fields: { PostContent: string }) =>
  answerOf<unknown>('AnnouncementSetRead', fields)

export const GetAnnouncementDetail = (fields: { PostContent: string }) =>
  answerOf<{ AnnouncementModel: Announcement }>('GetAnnouncementDetail', fields)

/** Succeeds with a login that holds, renewed where it had expired. */
export const AccountCheckLogin = () => post<unknown>('AccountCheckLogin')

/** Pushes go to this phone from now on. */
export const AccountClientIDLogin = (fields: { PostContent: string }) =>
  answerOf<unknown>('AccountClientIDLogin', fields)

/** Reports messages as read, by their `PullID`. */
export const BatchUpdateAppReturnStatus = (fields: { PostContent: string[] }) =>
  answerOf<unknown>('BatchUpdateAppReturnStatus', fields)

/** Whether the user has already filled in this task of an information collection. */
export const InfoGetFillVerificationFill = (fields: { PostContent: string }) =>
  answerOf<boolean>('InfoGetFillVerificationFill', fields)

/** The messages that the server still holds as unread; each travels as JSON text. */
export async function GetMyNoStatusList(): Promise<Message[]> {
  const texts = await answerOf<string[]>('GetMyNoStatusList', { PostContent: {} })
  return texts.flatMap(readMessage)
}

/** One that can't be read keeps no other from arriving. */
function readMessage(text: string): Message[] {
  try {
    const message = JSON.parse(text) as Omit<Message, 'ISRead'> | null
    return message?.PullID ? [{ ...message, ISRead: false }] : []
  } catch (error) {
    Utils.showErrorTips(error, 'GetMyNoStatusList')
    return []
  }
}
