/** A condition for form values, the message for the user if it fails, and the `data-field` of the wrong field. */
export type Check<Values> = readonly [
  holds: (values: Readonly<Values>) => unknown,
  message: string | ((values: Readonly<Values>) => string),
  field?: string,
]

/** Checks that the field has a value. The field's element has the same name as `data-field`. */
export const needs = <Values>(field: keyof Values & string, message: string): Check<Values> => [
  (values) => values[field],
  message,
  field,
]

/** Checks that the field `values[part][field]` has a value. */
export const needsIn = <Values, Part extends keyof Values>(
  part: Part,
  field: keyof Values[Part] & string,
  message: string,
): Check<Values> => [(values) => values[part][field], message, field]

export const messageOf = <Values>(values: Values, [, message]: Check<Values>): string =>
  typeof message === 'string' ? message : message(values)

export const findFailing = <Values>(values: Values, checks: readonly Check<Values>[] = []) =>
  checks.find(([holds]) => !holds(values))

/** The message of the first check that fails; undefined if all hold. */
export function findMistake<Values>(values: Values, checks?: readonly Check<Values>[]): string | undefined {
  const failing = findFailing(values, checks)
  return failing && messageOf(values, failing)
}
