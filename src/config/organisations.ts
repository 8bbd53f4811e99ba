/** The kinds of organisation that people belong to, as the server numbers them. */
export const OWNER = 3
export const SUPERVISION = 4
/** Main and sub. */
export const CONTRACTORS = [1, 5]

/** Some servers write the kind as text. */
const worksFor =
  (...kinds: number[]) =>
  (user: { OrgModel: { OrgType: unknown } } | null) =>
    kinds.includes(Number(user?.OrgModel?.OrgType))

export const isOwner = worksFor(OWNER)
export const isContractor = worksFor(...CONTRACTORS)
/** Whoever sees the problems of every firm. */
export const isOnOwnerSide = worksFor(OWNER, SUPERVISION)
