import { isAxiosError } from 'axios'
import { shell } from '@shell'
import { tellUnlessTold } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { requestGrant } from '@/app/objectStorage'
import { isOffline } from '@/app/online'
import { signedInUser, type UserRecord } from '@/app/permissions'
import { forgetLogin, loginDevice, refusalOf, storeLogin } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { NativeUtil } from '@/native'
import { isLossConfirmed } from '@/native/confirming'
import { rescuePhotos } from '@/native/photos/album'
import { clearAllLocalCache, login, type TopOrganisation } from '@/services/account'
import { albumPhotos } from '@/services/album'
import { clearGroupData, unsentWork } from '@/services/clearing'
import { isSilence } from '@/sync/reason'
import { Utils } from '@/utils'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'

const RIGHT_TO_SIGN_IN = '8001'
const LAUNCHER = '_www/index.html'
/** ms that a head picture is worth. */
const PICTURE_WITHIN = 3000

export interface Credentials {
  account: string
  password: string
  /** The organisation that the user has picked, when the server asked for one. */
  organisation?: string
}

export type Outcome =
  | { kind: 'entered' }
  | { kind: 'organisations'; organisations: TopOrganisation[] }
  | { kind: 'declined' }
  | { kind: 'failed' }

/** What keeps the credentials from being sent; null when nothing does. */
export function findMistake({ account, password }: Credentials): string | null {
  if (isOffline()) return '当前无可用网络'
  if (!account) return '请输入手机号码'
  if (!Utils.Regex.checkPhoneStr(account)) return '手机号码 格式不正确'
  if (!password) return '请输入密码'
  return null
}

/** Its reason has been told, or is of no use to the user. */
class QuietError extends Error {}

function requireRight(user: UserRecord, account: string) {
  if (user.AuthList?.some(({ AuthorityCode }) => String(AuthorityCode) === RIGHT_TO_SIGN_IN)) return
  NativeUtil.storage('loginPhoneNum', account)
  shell.toast('无登录权限')
  throw new QuietError('无登录权限')
}

/** A record that can't be read any more may still name its user. Whoever it doesn't name counts as another one. */
function holdsWorkOfOthers({ ID }: UserRecord): boolean {
  const earlier = signedInUser()
  if (earlier) return earlier.ID !== ID
  const damaged = shell.storage.get('UserInfo') ?? 'null'
  return damaged !== 'null' && !damaged.includes(`"ID":"${ID}"`)
}

/** Whoever signs in never finds another user's work on the phone; false when they would rather keep it. */
async function makeRoomFor(user: UserRecord): Promise<boolean> {
  const earlier = signedInUser()
  if (!holdsWorkOfOthers(user)) {
    if (earlier && earlier.OrgModel?.TopOrgID !== user.OrgModel?.TopOrgID) await clearGroupData()
    return true
  }
  // Photos whose form the end of his login has closed count, too, and stay his when the other one turns back.
  await rescuePhotos().catch(logFailure)
  const [unsent, photos] = await Promise.all([unsentWork(), albumPhotos()])
  const owner = earlier?.UserName ? `“${earlier.UserName}”` : '上一位用户'
  const losses = [
    ...(unsent ? [`有 ${unsent} 项工作没有发送`] : []),
    ...(photos.length ? [`相册中有 ${photos.length} 张照片`] : []),
  ]
  const question = losses.length
    ? `${owner}${losses.join('，')}。继续登录会从本机删除，无法恢复。`
    : `${owner}的工作已全部发送。继续登录会清除其在本机的数据。`
  if (!(await isLossConfirmed('更换用户', question, '删除并登录'))) return false
  if (!(await clearAllLocalCache())) throw new UserError('本机原有数据没有清除干净，请重新登录再试一次')
  return true
}

/** Brings the picture to the phone, where the pages find it without a network. */
async function fetchHeadPicture({ HeadImg }: UserRecord) {
  if (!HeadImg) return
  await Promise.race([
    NativeUtil.bindImageSoure({ HeadImg }, 'HeadImg', HeadImg, true, '', HeadImg).catch(() => undefined),
    pause(PICTURE_WITHIN),
  ])
}

async function attempt({ account, password, organisation }: Credentials): Promise<Outcome> {
  const answer = await login({
    PostContent: { UserName: account, Password: password, ...(await loginDevice()), TopOrgID: organisation },
  })
  const { PostContent: user, Callback } = answer
  if (!user) {
    if (Array.isArray(Callback)) return { kind: 'organisations', organisations: Callback as TopOrganisation[] }
    throw new QuietError('The answer names neither a user nor organisations')
  }
  requireRight(user, account)
  const AliOSS = Expansion.AliOSS.open && (await requestGrant(answer.Msg))
  if (!(await makeRoomFor(user))) return { kind: 'declined' }
  await storeLogin({ ...answer, PostContent: user }, { loginPhoneNum: account, ...(AliOSS && { AliOSS }) })
  await fetchHeadPicture(user)
  return { kind: 'entered' }
}

/** The request layer speaks of refusals and of a server that can't be reached; the rest is told here. */
function explainFailedLogin(error: unknown) {
  if (error instanceof QuietError) return
  if (error instanceof UserError || refusalOf(error)) return tellUnlessTold(error)
  if (!isSilence(error)) {
    shell.toast(isAxiosError(error) ? '服务器出错，请稍后再试' : '手机存储读写失败，请清理空间后再试')
  } else if (!isAxiosError(error)) {
    // A Wi-Fi that wants a login of its own answers with its page.
    shell.toast('网络错误，请检查网络连接')
  }
}

/** Nothing of the new login is kept before all of it can be. */
export async function signIn(credentials: Credentials): Promise<Outcome> {
  try {
    return await attempt(credentials)
  } catch (error) {
    await forgetLogin().catch(() => undefined)
    Utils.showErrorTips(error, '/login')
    explainFailedLogin(error)
    return { kind: 'failed' }
  }
}

/** The launcher builds the tab frame out of sight, then tells this page to close. */
export function openFrame() {
  shell.views.create({ id: `launcher_${Date.now()}`, address: LAUNCHER })
}

/** Pages of the earlier user go. The launcher goes by itself, once it has shown this page. */
export function closeOtherPages() {
  const own = shell.views.current()
  for (const view of shell.views.all()) {
    const stays = view.address.includes('#/login') || view.address === LAUNCHER || view.opener === own
    if (!stays) view.close('none')
  }
  NativeUtil.ensurePreload()
}
