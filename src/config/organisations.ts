/** The kinds of organisation that people belong to, as the server numbers them. */
export const OWNER = 3
export const SUPERVISION = 4

/** Whoever sees the problems of every firm. */
export const OWNER_SIDE = [OWNER, SUPERVISION]
