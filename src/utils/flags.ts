/** Some actions write a flag as `true`, others as 1 or as a text. */
export const isSet = (flag: unknown): boolean => ['true', '1'].includes(String(flag).toLowerCase())

/** Whoever has said nothing has not said no. */
export const isDenied = (flag: unknown): boolean => ['false', '0'].includes(String(flag).toLowerCase())

/** What somebody has said to a question; null while it is open. */
export const answerOf = (flag: unknown): boolean | null => (flag === null || flag === undefined ? null : isSet(flag))
