import { Regex } from '../../../src/utils/checks'
import { action, type Call, publicAction, throwRefusal, Reply, State } from '../../action'
import { checkWithAttemptLimit, limitActionFrequency } from '../../company/attempts'
import { sendPassCode, redeemPassCode } from '../../company/passCodes'
import { hashPassword, matchesPasswordHash } from '../../company/passwords'
import { type Account, accounts, memberships, organisations } from '../../company/records'
import { isKnownPhone, renewSignIn, type SignIn, signIns, startSignIn, userRecordOf } from '../../company/signIns'
import type { Store } from '../../store/store'

interface LoginContent {
  UserName: string
  Password: string
  ClientID: string | null
  TopOrgID?: string
}

/** A user who belongs to several groups first gets their list. His phone then signs in again with the chosen one. */
export const VENAPPLogin = publicAction<LoginContent>(({ content, store, tokenLifetime }) => {
  const Mobile = String(content.UserName)
  const [account] = store.table(accounts).where({ Mobile })
  const isRight = () => account !== undefined && matchesPasswordHash(String(content.Password), account.passwordHash)
  // Counts wrong passwords from the user's own phone separately, so that strangers can't lock it out.
  const phone = account && isKnownPhone(store, account.ID, content.ClientID) ? ` ${content.ClientID}` : ''
  if (!checkWithAttemptLimit(store, `password ${Mobile}${phone}`, isRight) || !account) throwRefusal('账号或密码错误')
  const places = store.table(memberships).where({ AccountID: account.ID })
  if (places.length > 1 && !content.TopOrgID) {
    const groups = places.map(({ TopOrgID }) => store.table(organisations).get(TopOrgID))
    return new Reply({ Callback: groups.map((group) => ({ ID: group?.id, Name: group?.name })) })
  }
  const place = places.find(({ TopOrgID }) => !content.TopOrgID || TopOrgID === content.TopOrgID)
  if (!place) throwRefusal('您不属于该组织')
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
  if (!account || account.Mobile !== content.UserName) throwRefusal('请重新登录')
  if (account.passwordHash !== signIn.passwordHash) throwRefusal('密码已修改，请重新登录', State.passwordChanged)
  return signedIn(store, renewSignIn(store, signIn, shown, tokenLifetime))
})

/** Accepts an expired token, too: otherwise the credential that renews it would stay valid after the sign-out. */
export const VENAPPLogOut = publicAction(({ token, store }) => {
  const [signIn] = token ? store.table(signIns).where({ token }) : []
  if (!signIn) throwRefusal('您已退出登录', State.alreadyHandled)
  store.table(signIns).remove(signIn.SignInID)
})

/**
 * Codes that one network address may request within ten minutes. All phones of a building site may share an address.
 */
const MAX_CODES = 20

export const GetForgetPasswordPassCode = publicAction<string>(({ content, store, sender }) => {
  const Mobile = String(content)
  limitActionFrequency(store, `codes of ${sender}`, MAX_CODES)
  if (!store.table(accounts).where({ Mobile }).length) throwRefusal('该手机号码没有注册')
  limitActionFrequency(store, `codes for ${Mobile}`)
  sendPassCode(store, Mobile)
})

interface ForgottenPassword {
  Mobile: string
  PassCode: string
  NewPassword: string
}

export const ForgetPassword = publicAction<ForgottenPassword>((call) => {
  const { content, store } = call
  const { Mobile, PassCode } = content
  const [account] = store.table(accounts).where({ Mobile })
  if (!account) throwRefusal('该手机号码没有注册')
  if (isRepeatedChange(call, account)) return
  redeemPassCode(store, Mobile, PassCode)
  changePassword(call, account.ID)
})

interface ChangedPassword {
  OldPassword: string
  NewPassword: string
}

const resetPassword = action<ChangedPassword>((call) => {
  const { content, store, asker } = call
  const isRight = () => matchesPasswordHash(String(content.OldPassword), asker.account.passwordHash)
  if (!checkWithAttemptLimit(store, `password ${asker.signIn.SignInID}`, isRight)) throwRefusal('原密码错误')
  changePassword(call, asker.account.ID)
})

/** Also accepts a login that the password change has ended: the phone repeats the request if its response got lost. */
export const ResetPassword = publicAction<ChangedPassword>((call) => {
  const { store, token } = call
  const [signIn] = token ? store.table(signIns).where({ token }) : []
  const account = signIn && store.table(accounts).get(signIn.AccountID)
  return account && isRepeatedChange(call, account) ? undefined : resetPassword.run(call)
})

type PasswordCall = Call<{ NewPassword: string }>

/** True if the same request has already set this password: its response got lost. */
const isRepeatedChange = ({ content, resendKey, store }: PasswordCall, account: Account) =>
  Boolean(resendKey) &&
  account.passwordResendKey === resendKey &&
  // Without this limit, the response would let anybody try passwords.
  checkWithAttemptLimit(store, `repeated password ${account.ID}`, () =>
    matchesPasswordHash(String(content.NewPassword), account.passwordHash),
  )

/** Changes the password, which ends all logins of the account. */
function changePassword({ store, content: { NewPassword }, resendKey }: PasswordCall, AccountID: string) {
  if (Regex.checkCodeLevel(NewPassword) < 2) throwRefusal('密码强度较弱')
  store.table(accounts).update(AccountID, { passwordHash: hashPassword(NewPassword), passwordResendKey: resendKey })
  // Stops the messages at once: a phone only notices at its next request that its login has ended.
  const logins = store.table(signIns)
  for (const { SignInID } of logins.where({ AccountID })) logins.update(SignInID, { clientID: '' })
}

function signedIn(store: Store, signIn: SignIn): Reply {
  return new Reply({ Msg: signIn.token, Callback: signIn.credential, PostContent: userRecordOf(store, signIn) })
}
