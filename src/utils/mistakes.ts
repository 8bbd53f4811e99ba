/** A condition for form values, the message for the user if it fails, and the `data-field` of the wrong field. */
export type FormCheck<Values> = readonly [
  holds: (values: Readonly<Values>) => unknown,
  message: string | ((values: Readonly<Values>) => string),
  field?: string,
]

/** Checks that the field has a value. The field's element has the same name as `data-field`. */
export const createRequiredFieldCheck = <Values>(field: keyof Values & string, message: string): FormCheck<Values> => [
  (values) => values[field],
  message,
  field,
]

/** Checks that the field `values[part][field]` has a value. */
export const createRequiredNestedFieldCheck = <Values, Part extends keyof Values>(
  part: Part,
  field: keyof Values[Part] & string,
  message: string,
): FormCheck<Values> => [(values) => values[part][field], message, field]

export const messageOfFormCheck = <Values>(values: Values, [, message]: FormCheck<Values>): string =>
  typeof message === 'string' ? message : message(values)

export const findFailingCheck = <Values>(values: Values, checks: readonly FormCheck<Values>[] = []) =>
  checks.find(([holds]) => !holds(values))

/** The message of the first check that fails; undefined if all hold. */
export function findMistakeMessage<Values>(values: Values, checks?: readonly FormCheck<Values>[]): string | undefined {
  const failing = findFailingCheck(values, checks)
  return failing && messageOfFormCheck(values, failing)
}
