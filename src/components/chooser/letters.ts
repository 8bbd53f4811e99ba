export const LETTERS = ['#', ...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']

interface Lettered {
  firstletter?: string
  Firstletter?: string
}

/** '#' for whoever has none. Some lists pad the letter with spaces, at least to a length of three. */
export function letterOf({ firstletter, Firstletter }: Lettered): string {
  const text = String(firstletter || Firstletter || '')
  const letter = text.length > 2 ? text.trimEnd() : text
  return LETTERS.includes(letter) ? letter : '#'
}

export interface LetteredRows<T> {
  /** Whoever has no letter comes first; below a letter the rows keep their order. */
  rows: T[]
  /** At which row a letter begins; only for letters with rows. */
  starts: Map<string, number>
}

export function byLetter<T extends Lettered>(rows: readonly T[]): LetteredRows<T> {
  const groups = new Map<string, T[]>(LETTERS.map((letter) => [letter, []]))
  for (const row of rows) groups.get(letterOf(row))!.push(row)
  const starts = new Map<string, number>()
  let start = 0
  for (const [letter, { length }] of groups) {
    if (length) starts.set(letter, start)
    start += length
  }
  return { rows: [...groups.values()].flat(), starts }
}
