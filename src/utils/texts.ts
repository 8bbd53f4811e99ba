/** The first `letters` characters of a text. `slice` would cut rare characters in half. */
export const firstCharacters = (text: string, letters: number): string => [...text].slice(0, letters).join('')

/** Cuts a text after `letters` characters, and then adds "…". A shorter text stays as it is. */
export function shortenText(text: string, letters: number): string {
  const beginning = firstCharacters(text, letters)
  return beginning === text ? text : `${beginning}…`
}
