/** Whether a flag from the server is set. Some actions send `true`, others 1 or a text. */
export const isTrueFlag = (flag: unknown): boolean => ['true', '1'].includes(String(flag).toLowerCase())

/** Whether a flag from the server is explicitly false. A missing flag isn't. */
export const isFalseFlag = (flag: unknown): boolean => ['false', '0'].includes(String(flag).toLowerCase())

/** Reads the answer to a yes-no question; null if the question hasn't been answered. */
export const readYesNoAnswer = (flag: unknown): boolean | null =>
  flag === null || flag === undefined ? null : isTrueFlag(flag)
