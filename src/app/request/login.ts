import { shell } from '@shell'
import { userPermission, type UserRecord } from '@/app/permissions'
import { getClientInfoFun } from '@/native/push'
import type { ResponseObject } from './answers'

/** What the server wants to know of the phone that signs in. */
export async function loginDevice() {
  const ClientID = await getClientInfoFun()
  const { os, vendor, model } = shell.device
  return {
    Product: 'Quorvanthe', ClientID, Sys: `${os.name}/${os.version}/${os.vendor}`, TypeModel: `${vendor}(${model})`,
  }
}

/** Keeps token, renewal credential and user record together, with further values of the same sign-in. */
export async function storeLogin(
  { PostContent: user, Msg, Callback }: ResponseObject<UserRecord>, further: Record<string, string> = {},
) {
  const UserInfo = { ...user, permission: userPermission(user) }
  const values = { ...further, userENS: Callback, UserToken: Msg, UserInfo }
  await shell.storage.setAll(
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])),
  )
}
