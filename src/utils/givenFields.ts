const isGiven = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))

/** Of a filter: an empty value says nothing, and isn't sent; nor is the empty list that stands for a missing setting. */
export const givenFields = <Filter extends object>(filter: Filter) =>
  Object.fromEntries(Object.entries(filter).filter(([, value]) => isGiven(value))) as Partial<Filter>
