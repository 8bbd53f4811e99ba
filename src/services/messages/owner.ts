import { signedInUser } from '@/app/permissions'

/** Messages belong to a login: somebody who works for two groups finds those of the one in which he is signed in. */
export function messageOwner(): string {
  const user = signedInUser()
  return user ? `${user.ID} ${user.OrgModel?.TopOrgID ?? ''}` : ''
}
