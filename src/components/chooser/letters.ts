export const INDEX_LETTERS = ['#', ...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']

interface Lettered {
  firstletter?: string
  Firstletter?: string
}

/**
 * Returns a record's index letter, or '#' if it has none. Some lists pad the letter with spaces to three or more
 * characters.
 */
export function indexLetterOf({ firstletter, Firstletter }: Lettered): string {
  const text = String(firstletter || Firstletter || '')
  const letter = text.length > 2 ? text.trimEnd() : text
  return INDEX_LETTERS.includes(letter) ? letter : '#'
}

export interface RowsByLetter<T> {
  /** Sorted by letter, rows without a letter first. Rows with the same letter keep their order. */
  rows: T[]
  /** The index of each letter's first row. Letters without rows are missing. */
  starts: Map<string, number>
}

export function sortByLetter<T extends Lettered>(rows: readonly T[]): RowsByLetter<T> {
  const groups = new Map<string, T[]>(INDEX_LETTERS.map((letter) => [letter, []]))
  for (const row of rows) groups.get(indexLetterOf(row))!.push(row)
  const starts = new Map<string, number>()
  let start = 0
  for (const [letter, { length }] of groups) {
    if (length) starts.set(letter, start)
    start += length
  }
  return { rows: [...groups.values()].flat(), starts }
}
