import { storage } from '@/native/stores'

/**
 * The kind of an organisation. 3: the owner, at group, region or project level. 4: the supervisor. 1 and 5: the
 * contractor's side.
 */
export type OrgType = 1 | 3 | 4 | 5

export interface UserRecord {
  ID: string
  UserName: string
  Mobile?: string
  HeadImg?: string | null
  IsRealName?: boolean | number
  AccountLevelEnum?: number
  CompanyModel?: Record<string, unknown> | null
  OrgModel: { id: string; name: string; OrgType: OrgType; TopOrgID: string; parentid: string | null }
  AuthList: { AuthorityCode: string }[]
}

export interface UserInfo extends UserRecord {
  /** Which of the frame's optional tabs the user gets. */
  permission: { home: boolean; report: boolean }
}

const REPORTING_ORGANISATIONS = [1, 3, 5]

const holds = (user: UserRecord, codes: string[]) =>
  Boolean(user.AuthList?.some(({ AuthorityCode }) => codes.includes(String(AuthorityCode))))

export function tabPermissionOf(user: UserRecord): UserInfo['permission'] {
  const home = holds(user, ['800101'])
  const report = holds(user, ['800109', '800110']) && REPORTING_ORGANISATIONS.includes(Number(user.OrgModel?.OrgType))
  return { home, report }
}

/**
 * The stored user. Without an organisation he gets an unnamed one, since pages read its type. It has no id: an empty id
 * would match records that name no company.
 */
export function signedInUser(): UserInfo | null {
  const user = storage<UserInfo>('UserInfo')
  if (!user || user.OrgModel) return user
  return { ...user, OrgModel: { name: '' } as UserRecord['OrgModel'] }
}

/** Whether the user holds at least one of the authority codes, which are joined by commas: "800150,800151". */
export function checkAuthCode(codes?: string): boolean {
  const user = signedInUser()
  return Boolean(codes && user && holds(user, codes.split(',')))
}
