import { isAxiosError } from 'axios'
import { shell } from '@shell'
import { showFailureUnlessShown } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { requestOssGrant } from '@/app/objectStorage'
import { isOffline } from '@/app/online'
import { signedInUser, type UserRecord } from '@/app/permissions'
import { forgetLogin, readLoginDeviceFields, refusalOf, storeLogin } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { moveUnsavedPhotosToAlbum } from '@/native/photos/album'
import { clearAllLocalCache, login, type TopOrganisation } from '@/services/account'
import { readAlbumPhotos } from '@/services/album'
import { clearDataOfPreviousGroup, countUnsentWork } from '@/services/clearing'
import { hasNoServerResponse } from '@/sync/reason'
import { Utils, logHandledError } from '@/utils'
import { pause } from '@/utils/pause'
import { UserError } from '@/utils/userError'

const RIGHT_TO_SIGN_IN = '8001'
const LAUNCHER = '_www/index.html'
/** In ms. The login waits no longer than this for the head picture. */
const PICTURE_WITHIN = 3000

export interface LoginCredentials {
  account: string
  password: string
  /** The id of the chosen organisation, if the account belongs to several. */
  organisation?: string
}

export type SignInOutcome =
  | { kind: 'entered' }
  | { kind: 'organisations'; organisations: TopOrganisation[] }
  | { kind: 'declined' }
  | { kind: 'failed' }

/** Returns what is wrong with the credentials or the network, or null if the login can be sent. */
export function findCredentialsMistake({ account, password }: LoginCredentials): string | null {
  if (isOffline()) return '当前无可用网络'
  if (!account) return '请输入手机号码'
  if (!Utils.Regex.checkPhoneStr(account)) return '手机号码 格式不正确'
  if (!password) return '请输入密码'
  return null
}

/** An error without a message of its own: the user has seen the reason, or can't do anything about it. */
class QuietError extends Error {}

function requireRight(user: UserRecord, account: string) {
  if (user.AuthList?.some(({ AuthorityCode }) => String(AuthorityCode) === RIGHT_TO_SIGN_IN)) return
  NativeUtil.storage('loginPhoneNum', account)
  shell.toast('无登录权限')
  throw new QuietError('无登录权限')
}

/**
 * Whether the phone holds the work of another user. If the stored user record is damaged, its text may still contain
 * the id.
 */
function holdsWorkOfOthers({ ID }: UserRecord): boolean {
  const earlier = signedInUser()
  if (earlier) return earlier.ID !== ID
  const damaged = shell.storage.get('UserInfo') ?? 'null'
  return damaged !== 'null' && !damaged.includes(`"ID":"${ID}"`)
}

/**
 * Deletes what the phone holds of another user or, for the same user, of another group. Asks before it deletes another
 * user's work, and returns false if the new user declines.
 */
async function makeRoomFor(user: UserRecord): Promise<boolean> {
  const earlier = signedInUser()
  if (!holdsWorkOfOthers(user)) {
    if (earlier && earlier.OrgModel?.TopOrgID !== user.OrgModel?.TopOrgID) await clearDataOfPreviousGroup()
    return true
  }
  // Also counts photos of forms that closed when the earlier user's login ended. If the new user declines, they stay in
  // the album.
  await moveUnsavedPhotosToAlbum().catch(logFailure)
  const [unsent, photos] = await Promise.all([countUnsentWork(), readAlbumPhotos()])
  const owner = earlier?.UserName ? `“${earlier.UserName}”` : '上一位用户'
  const losses = [
    ...(unsent ? [`有 ${unsent} 项工作没有上传`] : []),
    ...(photos.length ? [`相册中有 ${photos.length} 张照片`] : []),
  ]
  const question = losses.length
    ? `${owner}${losses.join('，')}。继续登录会将其从本机删除，无法恢复。`
    : `${owner}的工作已全部上传。继续登录会清除其在本机的数据。`
  if (!(await askToConfirmLoss('更换用户', question, '删除并登录'))) return false
  if (!(await clearAllLocalCache())) throw new UserError('本机原有数据没有清除干净，请重新登录再试一次')
  return true
}

/** Downloads the head picture, so that pages can show it without a network. */
async function fetchHeadPicture({ HeadImg }: UserRecord) {
  if (!HeadImg) return
  await Promise.race([
    NativeUtil.bindImageSoure({ HeadImg }, 'HeadImg', HeadImg, true, '', HeadImg).catch(() => undefined),
    pause(PICTURE_WITHIN),
  ])
}

async function attempt({ account, password, organisation }: LoginCredentials): Promise<SignInOutcome> {
  const answer = await login({
    PostContent: { UserName: account, Password: password, ...(await readLoginDeviceFields()), TopOrgID: organisation },
  })
  const { PostContent: user, Callback } = answer
  if (!user) {
    if (Array.isArray(Callback)) return { kind: 'organisations', organisations: Callback as TopOrganisation[] }
    throw new QuietError('The answer names neither a user nor organisations')
  }
  requireRight(user, account)
  const AliOSS = Expansion.AliOSS.open && (await requestOssGrant(answer.Msg))
  if (!(await makeRoomFor(user))) return { kind: 'declined' }
  await storeLogin({ ...answer, PostContent: user }, { loginPhoneNum: account, ...(AliOSS && { AliOSS }) })
  await fetchHeadPicture(user)
  return { kind: 'entered' }
}

/** Shows errors that the request layer hasn't shown already. */
function explainFailedLogin(error: unknown) {
  if (error instanceof QuietError) return
  if (error instanceof UserError || refusalOf(error)) return showFailureUnlessShown(error)
  if (!hasNoServerResponse(error)) {
    shell.toast(isAxiosError(error) ? '服务器出错，请稍后再试' : '手机存储读写失败，请清理空间后再试')
  } else if (!isAxiosError(error)) {
    // A Wi-Fi with its own login page sends that page as the response.
    shell.toast('网络错误，请检查网络连接')
  }
}

/** Signs the user in. The new login is stored as a whole, or not at all. */
export async function signIn(credentials: LoginCredentials): Promise<SignInOutcome> {
  try {
    return await attempt(credentials)
  } catch (error) {
    await forgetLogin().catch(() => undefined)
    logHandledError(error, '/login')
    explainFailedLogin(error)
    return { kind: 'failed' }
  }
}

/** Starts the launcher, which builds the tab frame out of sight and then closes this page. */
export function openTabFrame() {
  shell.views.create({ id: `launcher_${Date.now()}`, address: LAUNCHER })
}

/** Closes the pages of the earlier login, except the launcher, which closes itself once it has shown this page. */
export function closePagesOfEarlierLogin() {
  const own = shell.views.current()
  for (const view of shell.views.all()) {
    const stays = view.address.includes('#/login') || view.address === LAUNCHER || view.opener === own
    if (!stays) view.close('none')
  }
  NativeUtil.ensurePreload()
}
