import { Regex } from '../../../src/utils/checks'
import { action, type Call, publicAction, refuse, Reply, State } from '../../action'
import { checkWithAttemptLimit, limitFrequency } from '../../company/attempts'
import { sendPassCode, redeemPassCode } from '../../company/passCodes'
import { hashPassword, matchesPasswordHash } from '../../company/passwords'
import { accounts, memberships, organisations } from '../../company/records'
import { isKnownPhone, renewSignIn, type SignIn, signIns, startSignIn, userRecordOf } from '../../company/signIns'
import type { Store } from '../../store/store'

interface LoginContent {
  UserName: string
  Password: string
  ClientID: string | null
  TopOrgID?: string
}

/** People of several groups first get the list of groups, and come again with the one that they picked. */
export const VENAPPLogin = publicAction<LoginContent>(({ content, store, tokenLifetime }) => {
  const Mobile = String(content.UserName)
  const [account] = store.table(accounts).where({ Mobile })
  const isRight = () => account !== undefined && matchesPasswordHash(String(content.Password), account.passwordHash)
  // A stranger's wrong passwords don't lock out the phone that signed in before.
  const phone = account && isKnownPhone(store, account.ID, content.ClientID) ? ` ${content.ClientID}` : ''
  if (!checkWithAttemptLimit(store, `password ${Mobile}${phone}`, isRight) || !account) refuse('账号或密码错误')
  const places = store.table(memberships).where({ AccountID: account.ID })
  if (places.length > 1 && !content.TopOrgID) {
    const groups = places.map(({ TopOrgID }) => store.table(organisations).get(TopOrgID))
    return new Reply({ Callback: groups.map((group) => ({ ID: group?.id, Name: group?.name })) })
  }
  const place = places.find(({ TopOrgID }) => !content.TopOrgID || TopOrgID === content.TopOrgID)
  if (!place) refuse('您不属于该组织')
  return signedIn(store, startSignIn(store, place, content.ClientID ?? '', tokenLifetime))
})

interface RenewalContent {
  UserName: string
  ENS: string
}

export const VENAPPENSLogin = publicAction<RenewalContent>(({ content, store, tokenLifetime }) => {
  const shown = content.ENS
  const signIn = shown
    ? store
        .table(signIns)
        .all()
        .find((row) => row.credential === shown || row.credentialBefore === shown)
    : undefined
  const account = signIn && store.table(accounts).get(signIn.AccountID)
  if (!account || account.Mobile !== content.UserName) refuse('请重新登录')
  if (account.passwordHash !== signIn.passwordHash) refuse('密码已修改，请重新登录', State.passwordChanged)
  return signedIn(store, renewSignIn(store, signIn, shown, tokenLifetime))
})

/** Works with an expired token too, or the renewal credential would outlive the sign-out. */
export const VENAPPLogOut = publicAction(({ token, store }) => {
  const [signIn] = token ? store.table(signIns).where({ token }) : []
  if (!signIn) refuse('您已退出登录', State.alreadyHandled)
  store.table(signIns).remove(signIn.SignInID)
})

/** A whole site may have one address. */
const MOST_CODES = 20

export const GetForgetPasswordPassCode = publicAction<string>(({ content, store, sender }) => {
  const Mobile = String(content)
  limitFrequency(store, `codes of ${sender}`, MOST_CODES)
  if (!store.table(accounts).where({ Mobile }).length) refuse('该手机号码没有注册')
  limitFrequency(store, `codes for ${Mobile}`)
  sendPassCode(store, Mobile)
})

interface ForgottenPassword {
  Mobile: string
  PassCode: string
  NewPassword: string
}

export const ForgetPassword = publicAction<ForgottenPassword>(({ content, store }) => {
  const { Mobile, PassCode, NewPassword } = content
  const [account] = store.table(accounts).where({ Mobile })
  if (!account) refuse('该手机号码没有注册')
  redeemPassCode(store, Mobile, PassCode)
  changePassword(store, account.ID, NewPassword)
})

interface ChangedPassword {
  OldPassword: string
  NewPassword: string
}

const resetPassword = action<ChangedPassword>(({ content, store, asker }) => {
  const { OldPassword, NewPassword } = content
  const isRight = () => matchesPasswordHash(String(OldPassword), asker.account.passwordHash)
  if (!checkWithAttemptLimit(store, `password ${asker.signIn.SignInID}`, isRight)) refuse('原密码错误')
  changePassword(store, asker.account.ID, NewPassword)
})

/** The answer to the same change got lost: it has ended the login with which it comes again. */
function isChangedSo({ content, store, token }: Call<ChangedPassword>): boolean {
  const [signIn] = token ? store.table(signIns).where({ token }) : []
  const account = signIn && store.table(accounts).get(signIn.AccountID)
  if (
    !account ||
    account.passwordHash === signIn.passwordHash ||
    !matchesPasswordHash(String(content.OldPassword), signIn.passwordHash)
  )
    return false
  return checkWithAttemptLimit(store, `password ${signIn.SignInID}`, () =>
    matchesPasswordHash(String(content.NewPassword), account.passwordHash),
  )
}

export const ResetPassword = publicAction<ChangedPassword>((call) =>
  isChangedSo(call) ? undefined : resetPassword.run(call),
)

/** Every login of the account ends: it was made with the earlier password. */
function changePassword(store: Store, AccountID: string, password: string) {
  if (Regex.checkCodeLevel(password) < 2) refuse('密码强度较弱')
  store.table(accounts).update(AccountID, { passwordHash: hashPassword(password) })
  // Phones learn it from their next request; until then they get no more messages.
  const logins = store.table(signIns)
  for (const { SignInID } of logins.where({ AccountID })) logins.update(SignInID, { clientID: '' })
}

function signedIn(store: Store, signIn: SignIn): Reply {
  return new Reply({ Msg: signIn.token, Callback: signIn.credential, PostContent: userRecordOf(store, signIn) })
}
