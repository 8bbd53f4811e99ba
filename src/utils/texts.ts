/** So many letters from its start. One that takes two places in a text, as rare ones of names and emoji do, stays whole. */
export const beginningOf = (text: string, letters: number): string => [...text].slice(0, letters).join('')

/** Says that there is more, where there is. */
export function shortened(text: string, letters: number): string {
  const beginning = beginningOf(text, letters)
  return beginning === text ? text : `${beginning}…`
}
