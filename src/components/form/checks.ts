/**
 * What must hold, and what the user reads where it doesn't. `field` is the label of the field that is to blame, where
 * the message doesn't name it.
 */
export type Check<Values> = readonly [holds: (values: Readonly<Values>) => unknown, message: string, field?: string]

export const findFailing = <Values>(values: Values, checks: readonly Check<Values>[] = []) =>
  checks.find(([holds]) => !holds(values))

/** The first message whose condition doesn't hold. */
export const findMistake = <Values>(values: Values, checks?: readonly Check<Values>[]): string | undefined =>
  findFailing(values, checks)?.[1]
