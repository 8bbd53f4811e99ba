/** What every report asks for: both days whole. */
export interface ReportSpan {
  StartTime: string
  EndTime: string
}

/** What was done on time, of all, in whole percent; 0 of nothing. */
export const onTimeRate = (count: number, overdue: number) =>
  (count ? Math.round(((count - overdue) / count) * 100) : 0)

export const highestFirst = <Key extends string>(key: Key) =>
  (one: Record<Key, number>, other: Record<Key, number>) => other[key] - one[key]
