/**
 * An object that inherits all members of `whole` but those in `own`. Unlike in a copy, getters of `whole` stay live.
 */
export const withOwn = <Whole extends object, Own extends object>(whole: Whole, own: Own): Whole & Own =>
  Object.assign(Object.create(whole) as Whole, own)
