/** The `OrgType` of organisations that own building projects. */
export const OWNER_ORG_TYPE = 3
export const SUPERVISION_ORG_TYPE = 4
/** The `OrgType` of main contractors and subcontractors. */
export const CONTRACTOR_ORG_TYPES = [1, 5]

/** Returns a function that tells whether a user's `OrgType` is one of `kinds`. Some servers send it as text. */
const worksFor =
  (...kinds: number[]) =>
  (user: { OrgModel: { OrgType: unknown } } | null) =>
    kinds.includes(Number(user?.OrgModel?.OrgType))

export const worksForOwner = worksFor(OWNER_ORG_TYPE)
export const worksForContractor = worksFor(...CONTRACTOR_ORG_TYPES)
/** Owner and supervision see the problems of all companies. */
export const worksForOwnerOrSupervision = worksFor(OWNER_ORG_TYPE, SUPERVISION_ORG_TYPE)
