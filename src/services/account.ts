import type { UserRecord } from '@/app/permissions'
import { type loginDevice, post } from '@/app/request'
import { action } from '@/app/request/actions'
import { clearAllCache } from './clearing'

/** Somebody who works for several organisations is asked for which one to sign in. */
export interface TopOrganisation {
  ID: string
  Name: string
}

export type LoginContent = Awaited<ReturnType<typeof loginDevice>> & {
  UserName: string
  Password: string
  TopOrgID?: string
}

/** Answers the user, with the token in `Msg` and the renewal credential in `Callback`; or the organisations there. */
export const login = (fields: { PostContent: LoginContent }) => post<UserRecord | null>('login', fields)

/** Removes all that the phone keeps of a user's work, photos too; false when something could not be removed. */
export async function clearAllLocalCache(): Promise<boolean> {
  let done = false
  await clearAllCache(({ status }) => {
    done = status === 0
  }, true)
  return done
}

/** The code goes to the phone with this number, by text message. */
export const GetForgetPasswordPassCode = action<string>('GetForgetPasswordPassCode')

export const ForgetPassword = action<{ Mobile: string; PassCode: string; NewPassword: string }>('ForgetPassword')

export const ResetPassword = action<{ OldPassword: string; NewPassword: string }>('ResetPassword')

export const UpdateAccount = action<{ headimg: string }>('UpdateAccount')
