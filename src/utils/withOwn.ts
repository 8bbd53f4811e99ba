/** The same object with these members in the place of its own. Its getters go on telling what holds now. */
export const withOwn = <Whole extends object, Own extends object>(whole: Whole, own: Own): Whole & Own =>
  Object.assign(Object.create(whole) as Whole, own)
