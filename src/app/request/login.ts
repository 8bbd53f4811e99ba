import { shell } from '@shell'
import { grantWithoutCredentials } from '@/app/objectStorage/grant'
import { tabPermissionOf, type UserRecord } from '@/app/permissions'
import { getClientInfoFun } from '@/native/push'
import type { ResponseObject } from './answers'

/** The fields that describe the phone in a sign-in request. */
export async function readLoginDeviceFields() {
  const ClientID = await getClientInfoFun()
  const { os, vendor, model } = shell.device
  return {
    Product: 'Quorvanthe',
    ClientID,
    Sys: `${os.name}/${os.version}/${os.vendor}`,
    TypeModel: `${vendor}(${model})`,
  }
}

/** Stores token, renewal credential and user record of a sign-in in one step, together with the values in `further`. */
export async function storeLogin(
  { PostContent: user, Msg, Callback }: ResponseObject<UserRecord>,
  further: Record<string, unknown> = {},
) {
  const UserInfo = { ...user, permission: tabPermissionOf(user) }
  const values = { ...further, userENS: Callback, UserToken: Msg, UserInfo }
  await shell.storage.setAll(
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])),
  )
}

/** Removes the tokens, but keeps the user record: the next sign-in must know whose work is on the phone. */
export async function forgetLogin() {
  const grant = grantWithoutCredentials()
  await shell.storage.setAll({ userENS: null, UserToken: null, AliOSS: grant && JSON.stringify(grant) })
}
