/** The id that records hold for something that doesn't exist, such as the unit of a building without units. */
export const NO_ID = '00000000-0000-0000-0000-000000000000'

/** Whether an id names something. If nothing exists, records hold `NO_ID` or, from some servers, no id. */
export const isRealId = (id: unknown) => Boolean(id) && id !== NO_ID
