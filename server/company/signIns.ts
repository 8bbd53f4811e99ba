import { randomBytes, randomUUID } from 'node:crypto'
import { throwRefusal, State } from '../envelope'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { type Account, accounts, type Membership, memberships, type Organisation, organisations } from './records'
import { listRightsOfRole } from './rights'

/** The login of a user on a phone, from the password until he signs out. */
export interface SignIn {
  SignInID: string
  AccountID: string
  MembershipID: string
  token: string
  tokenEnd: number
  /** With this, the phone renews its token. It then gets a new credential, too. */
  credential: string
  /** The credential before the current one. It is still accepted, since the phone may not have received the new one. */
  credentialBefore: string
  /** Hash of the password at sign-in. The login ends when the account gets another password. */
  passwordHash: string
  clientID: string
}

export const signIns = defineTable<SignIn>('signIn', 'SignInID', 'server')

/** Phones on which an account has signed in before. `phone` is the account's id and the phone's client id. */
const knownPhones = defineTable<{ phone: string }>('knownPhone', 'phone', 'server')

export const isKnownPhone = (store: Store, AccountID: string, clientID: string | null): boolean =>
  Boolean(clientID) && store.table(knownPhones).get(`${AccountID} ${clientID}`) !== undefined

/** The signed-in user who sent a request. */
export interface Asker {
  account: Readonly<Account>
  membership: Readonly<Membership>
  organisation: Readonly<Organisation>
  signIn: Readonly<SignIn>
  /** Whether the user has one of these authority codes. */
  hasRight(...codes: string[]): boolean
  /** Refuses the request unless the user has one of these authority codes. */
  requireRight(...codes: string[]): void
}

/** The user record that a login returns. */
export interface UserRecord {
  ID: string
  UserName: string
  HeadImg: string
  Mobile: string
  IsRealName: boolean
  AccountLevelEnum: number
  CompanyModel: { ID: string; Name: string }
  OrgModel: Organisation
  AuthList: { AuthorityCode: string }[]
}

const secret = () => randomBytes(24).toString('base64url')

export function startSignIn(store: Store, membership: Membership, clientID: string, tokenLifetime: number): SignIn {
  const account = recordOf(store.table(accounts).get(membership.AccountID))
  const table = store.table(signIns)
  // Ends push messages for the phone's former user: he may have signed out without a network.
  for (const other of clientID ? table.where({ clientID }) : []) table.update(other.SignInID, { clientID: '' })
  if (clientID) store.table(knownPhones).put({ phone: `${account.ID} ${clientID}` })
  return table.put({
    SignInID: randomUUID(),
    AccountID: account.ID,
    MembershipID: membership.MembershipID,
    token: secret(),
    tokenEnd: Date.now() + tokenLifetime,
    credential: secret(),
    credentialBefore: '',
    passwordHash: account.passwordHash,
    clientID,
  })
}

/**
 * Renews the token and the credential if the phone has sent the latest credential (`shown`). With the credential
 * before, only renews an expired token: a response was lost, or two pages have renewed at once.
 */
export function renewSignIn(store: Store, signIn: SignIn, shown: string, tokenLifetime: number): SignIn {
  const isLatest = shown === signIn.credential
  if (!isLatest && signIn.tokenEnd > Date.now()) return signIn
  return store.table(signIns).update(signIn.SignInID, {
    token: secret(),
    tokenEnd: Date.now() + tokenLifetime,
    ...(isLatest && { credential: secret(), credentialBefore: shown }),
  })
}

export function userRecordOf(store: Store, signIn: SignIn): UserRecord {
  const { account, membership, organisation } = partsOf(store, signIn)
  const { ID, UserName, HeadImg, Mobile, IsRealName, AccountLevelEnum } = account
  return {
    ID,
    UserName,
    HeadImg,
    Mobile,
    IsRealName,
    AccountLevelEnum,
    CompanyModel: { ID: organisation.id, Name: organisation.name },
    OrgModel: organisation,
    AuthList: listRightsOfRole(membership.role).map((AuthorityCode) => ({ AuthorityCode })),
  }
}

/**
 * Returns the user of a login token. Refuses the request if the token is unknown or expired, the password has changed,
 * or the user may not sign in.
 */
export function requireSignedInUser(store: Store, token: string): Asker {
  const [signIn] = token ? store.table(signIns).where({ token }) : []
  if (!signIn || signIn.tokenEnd <= Date.now()) throwRefusal('登录已过期', State.loginExpired)
  const parts = partsOf(store, signIn)
  if (parts.account.passwordHash !== signIn.passwordHash) throwRefusal('密码已修改，请重新登录', State.passwordChanged)
  const rights = new Set(listRightsOfRole(parts.membership.role))
  const hasRight = (...codes: string[]) => codes.some((code) => rights.has(code))
  const requireRight = (...codes: string[]) => {
    if (!hasRight(...codes)) throwRefusal('您没有此操作的权限', State.forbidden)
  }
  requireRight('8001')
  return { ...parts, signIn, hasRight, requireRight }
}

function partsOf(store: Store, signIn: SignIn) {
  const account = recordOf(store.table(accounts).get(signIn.AccountID))
  const membership = recordOf(store.table(memberships).get(signIn.MembershipID))
  const organisation = recordOf(store.table(organisations).get(membership.OrgID))
  return { account, membership, organisation }
}

function recordOf<Row>(row: Row | undefined): Row {
  return row ?? throwRefusal('该账号已停用', State.forbidden)
}

export function expireTokens(store: Store): void {
  const table = store.table(signIns)
  store.change(() => table.all().forEach(({ SignInID }) => table.update(SignInID, { tokenEnd: 0 })))
}
