const isGiven = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))

/** Removes the fields of a filter that select nothing: empty texts and lists, 0, false and null. */
export const withoutEmptyFields = <Filter extends object>(filter: Filter) =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => isGiven(value))) as Partial<Filter>
