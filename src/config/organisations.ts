/** Values of `OrgType`: the kind of organisation to which a user belongs. */
export const OWNER = 3
export const SUPERVISION = 4
/** Main contractors and subcontractors. */
export const CONTRACTORS = [1, 5]

/**
 * Returns a function that tells whether a user's organisation is of one of these kinds. Some servers send the kind as
 * text.
 */
const worksFor =
  (...kinds: number[]) =>
  (user: { OrgModel: { OrgType: unknown } } | null) =>
    kinds.includes(Number(user?.OrgModel?.OrgType))

export const isOwner = worksFor(OWNER)
export const isContractor = worksFor(...CONTRACTORS)
/** Owner and supervision see the problems of all companies. */
export const isOnOwnerSide = worksFor(OWNER, SUPERVISION)
