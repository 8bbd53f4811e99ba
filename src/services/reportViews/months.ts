import { monthOfDate, lastMonthNumbers } from '@/services/reports/months'

/** The values of a chart with bars and a line, for whole months before the present one. */
export interface MonthChartValues {
  /** The numbers of the months: "12", "1" … */
  monthList: string[]
  dataList: (number | string)[]
  /** The values of the line, in percent. */
  percentList: (number | string)[]
  maxNumber: number
}

interface MonthValues {
  /** Absent when the server has left out a count of 0. */
  bar?: number | string
  percent: number | string
}

/** Sorts rows into the last months. Ignores rows of other months; of two rows for a month, uses the later one. */
export function createMonthChartValues<Row>(
  rows: readonly Row[],
  months: number,
  dateOf: (row: Row) => string,
  valuesOf: (row: Row) => MonthValues,
): MonthChartValues {
  const monthList = lastMonthNumbers(months).map(String)
  const dataList: MonthChartValues['dataList'] = monthList.map(() => 0)
  const percentList: MonthChartValues['percentList'] = monthList.map(() => 0)
  let maxNumber = 0
  for (const row of rows) {
    const place = monthList.indexOf(monthOfDate(dateOf(row)))
    if (place < 0) continue
    const { bar = 0, percent } = valuesOf(row)
    dataList[place] = bar
    percentList[place] = percent
    maxNumber = Math.max(maxNumber, Number(bar))
  }
  return { monthList, dataList, percentList, maxNumber }
}
