/**
 * What must hold, and what the user reads where it doesn't. `field` is the label of the field that is to blame, where
 * the message doesn't name it.
 */
export type Check<Values> = readonly [
  holds: (values: Readonly<Values>) => unknown, message: string | ((values: Readonly<Values>) => string), field?: string,
]

export const messageOf = <Values>(values: Values, [, message]: Check<Values>): string =>
  (typeof message === 'string' ? message : message(values))

export const findFailing = <Values>(values: Values, checks: readonly Check<Values>[] = []) =>
  checks.find(([holds]) => !holds(values))

/** The first message whose condition doesn't hold. */
export function findMistake<Values>(values: Values, checks?: readonly Check<Values>[]): string | undefined {
  const failing = findFailing(values, checks)
  return failing && messageOf(values, failing)
}
