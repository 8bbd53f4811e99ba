import { monthIn, monthsBefore } from '@/services/reports/months'

/** A bar and a point for each whole month before this one. */
export interface MonthSeries {
  /** "12", "1" … */
  monthList: string[]
  dataList: (number | string)[]
  /** In percent. */
  percentList: (number | string)[]
  maxNumber: number
}

interface MonthValues {
  /** A server may leave out a count of 0. */
  bar?: number | string
  percent: number | string
}

/** Rows of other months don't count; of two for the same month the later one holds. */
export function monthSeries<Row>(
  rows: readonly Row[],
  months: number,
  dateOf: (row: Row) => string,
  valuesOf: (row: Row) => MonthValues,
): MonthSeries {
  const monthList = monthsBefore(months).map(String)
  const dataList: MonthSeries['dataList'] = monthList.map(() => 0)
  const percentList: MonthSeries['percentList'] = monthList.map(() => 0)
  let maxNumber = 0
  for (const row of rows) {
    const place = monthList.indexOf(monthIn(dateOf(row)))
    if (place < 0) continue
    const { bar = 0, percent } = valuesOf(row)
    dataList[place] = bar
    percentList[place] = percent
    maxNumber = Math.max(maxNumber, Number(bar))
  }
  return { monthList, dataList, percentList, maxNumber }
}
