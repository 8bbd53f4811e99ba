import type { UserRecord } from '@/app/permissions'
import { type readLoginDeviceFields, post } from '@/app/request'
import { serverAction } from '@/app/request/actions'
import { clearAllCache } from './clearing'

/** An organisation that the server offers at login. A user who works for several of them has to choose one. */
export interface TopOrganisation {
  ID: string
  Name: string
}

export type LoginContent = Awaited<ReturnType<typeof readLoginDeviceFields>> & {
  UserName: string
  Password: string
  TopOrgID?: string
}

/**
 * Returns the user in `PostContent`, his token in `Msg` and the renewal credential in `Callback`. If he has to choose
 * an organisation first, `PostContent` is null and `Callback` lists his organisations.
 */
export const login = (fields: { PostContent: LoginContent }) => post<UserRecord | null>('login', fields)

/**
 * Removes all of a user's data from the phone, also unsent work and photos. Returns false if something could not be
 * removed.
 */
export async function clearAllLocalCache(): Promise<boolean> {
  let done = false
  await clearAllCache(({ status }) => {
    done = status === 0
  }, true)
  return done
}

/** Takes a phone number. The server sends a code to it by text message. */
export const GetForgetPasswordPassCode = serverAction<string>('GetForgetPasswordPassCode')

export const ForgetPassword = serverAction<{ Mobile: string; PassCode: string; NewPassword: string }>('ForgetPassword')

export const ResetPassword = serverAction<{ OldPassword: string; NewPassword: string }>('ResetPassword')

export const UpdateAccount = serverAction<{ headimg: string }>('UpdateAccount')
