import { shell } from '@shell'
import { storage } from '@/native/stores'
import { hash, Utils } from '@/utils'
import { newSaveLocalTime } from '@/utils/saveTime'

export interface RequestFields {
  PostContent?: unknown
  /** From 1. */
  PageNumber?: number
  PageSize?: number
  Callback?: unknown
  Token?: string
  /** Identifies a record in each attempt to send it, so that the server doesn't store it twice. */
  saveLocalTime?: string | number
}

export interface RequestObject extends RequestFields {
  RequestStamp: string
  PostTime: number
  Platform: string
  CustomApp: string
  Mac: string
}

/**
 * The body of a request: data of the phone, token and time. `fields` are added, and replace fields of the same name.
 */
export function getRequestObject(fields?: RequestFields): RequestObject {
  const { os, version, imei } = shell.device
  const now = Date.now()
  const token = storage<string>('UserToken')
  return {
    RequestStamp: hash(String(now)),
    PostTime: now,
    Platform: os.name,
    CustomApp: `JX APP ${version}`,
    Mac: imei,
    ...(token && { Token: token }),
    ...Utils.objectCopy(fields),
  }
}

/** The body of a request that has a new `saveLocalTime`, unless the caller passes that of a record. */
export const createRequestBody = (fields?: RequestFields): RequestObject =>
  getRequestObject({ saveLocalTime: newSaveLocalTime(), ...fields })
