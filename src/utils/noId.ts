/** Stands in records for what isn't there: the unit of a building without units, the room of a whole floor, a parent. */
export const NO_ID = '00000000-0000-0000-0000-000000000000'

/** Some servers leave out what isn't there. */
export const isThere = (id: unknown) => Boolean(id) && id !== NO_ID
