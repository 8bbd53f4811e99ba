/** The numbers of the whole months before this one; the last month stands last. */
export function monthsBefore(count: number): number[] {
  const month = new Date().getMonth()
  return Array.from({ length: count }, (_, place) => ((((month - count + place) % 12) + 12) % 12) + 1)
}

/** "03" of "2027-03-01", as the server wrote it. */
export const monthIn = (date: string) => date.split('-')[1] ?? ''
