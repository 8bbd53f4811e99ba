/** An object with the members in `own`, which inherits all others from `whole`. Inherited getters stay live. */
export const withOverrides = <Whole extends object, Own extends object>(whole: Whole, own: Own): Whole & Own =>
  Object.assign(Object.create(whole) as Whole, own)
