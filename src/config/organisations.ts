/** The kinds of organisation that people belong to, as the server numbers them. */
export const OWNER = 3
const SUPERVISION = 4

/** Some servers write the kind as text. */
const worksFor = (...kinds: number[]) => (user: { OrgModel: { OrgType: unknown } } | null) =>
  kinds.includes(Number(user?.OrgModel?.OrgType))

export const isOwner = worksFor(OWNER)
/** Whoever sees the problems of every firm. */
export const isOnOwnerSide = worksFor(OWNER, SUPERVISION)
