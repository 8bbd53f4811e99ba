/** The numbers (1 to 12) of the last whole months, the oldest first. */
export function lastMonthNumbers(count: number): number[] {
  const month = new Date().getMonth()
  return Array.from({ length: count }, (_, place) => ((((month - count + place) % 12) + 12) % 12) + 1)
}

/** The month in a date, as the server writes it: "03" for "2027-03-01". */
export const monthOfDate = (date: string) => date.split('-')[1] ?? ''
