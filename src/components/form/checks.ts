/** What must hold, and what the user reads where it doesn't. */
export type Check<Values> = readonly [holds: (values: Readonly<Values>) => unknown, message: string]

/** The first message whose condition doesn't hold. */
export function findMistake<Values>(values: Values, checks: readonly Check<Values>[] = []): string | undefined {
  return checks.find(([holds]) => !holds(values))?.[1]
}
