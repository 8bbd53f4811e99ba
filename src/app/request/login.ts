import { shell } from '@shell'
import { grantWithoutCredentials } from '@/app/objectStorage/grant'
import { userPermission, type UserRecord } from '@/app/permissions'
import { getClientInfoFun } from '@/native/push'
import type { ResponseObject } from './answers'

/** What the server wants to know of the phone that signs in. */
export async function loginDevice() {
  const ClientID = await getClientInfoFun()
  const { os, vendor, model } = shell.device
  return {
    Product: 'Quorvanthe',
    ClientID,
    Sys: `${os.name}/${os.version}/${os.vendor}`,
    TypeModel: `${vendor}(${model})`,
  }
}

/** Keeps token, renewal credential and user record together, with further values of the same sign-in. */
export async function storeLogin(
  { PostContent: user, Msg, Callback }: ResponseObject<UserRecord>,
  further: Record<string, unknown> = {},
) {
  const UserInfo = { ...user, permission: userPermission(user) }
  const values = { ...further, userENS: Callback, UserToken: Msg, UserInfo }
  await shell.storage.setAll(
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])),
  )
}

/** The user stays known, so that somebody else's sign-in finds whose work the phone holds. */
export async function forgetLogin() {
  const grant = grantWithoutCredentials()
  await shell.storage.setAll({ userENS: null, UserToken: null, AliOSS: grant && JSON.stringify(grant) })
}
