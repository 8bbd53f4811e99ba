/** What must hold, what the user reads where it doesn't, and which field is to blame: the one whose `data-field` says so. */
export type Check<Values> = readonly [
  holds: (values: Readonly<Values>) => unknown,
  message: string | ((values: Readonly<Values>) => string),
  field?: string,
]

/** The value must be there; its field goes by the same name. */
export const needs = <Values>(field: keyof Values & string, message: string): Check<Values> => [
  (values) => values[field],
  message,
  field,
]

/** The same for a field of one part of the values. */
export const needsIn = <Values, Part extends keyof Values>(
  part: Part,
  field: keyof Values[Part] & string,
  message: string,
): Check<Values> => [(values) => values[part][field], message, field]

export const messageOf = <Values>(values: Values, [, message]: Check<Values>): string =>
  typeof message === 'string' ? message : message(values)

export const findFailing = <Values>(values: Values, checks: readonly Check<Values>[] = []) =>
  checks.find(([holds]) => !holds(values))

/** The first message whose condition doesn't hold. */
export function findMistake<Values>(values: Values, checks?: readonly Check<Values>[]): string | undefined {
  const failing = findFailing(values, checks)
  return failing && messageOf(values, failing)
}
