/*
 * Loads two kinds of pass rates and brings them into the same shape for a bar chart. Measured
 * rates give one series for each party, acceptance rates a single series. The two requests use
 * different scales, fractions and percentages, so each function formats its own numbers.
 */
import { serverAction } from '@/app/request/actions'
import { rateText } from '@/services/measuredQuantity/rules'
import { SERIES_COLORS } from '@/style/colors'
import { distinct } from '@/utils'
import { sumCounts } from '@/utils/numbers'

/** The data of a chart with horizontal bars, in percent. Each series holds a text for each category. */
export interface BarChartRates<Category extends { name: string } = { name: string }> {
  categories: Category[]
  /**
   * `series[s][c]` belongs to `categories[c]`, so both must keep the same order and length.
   */
  series: string[][]
}

interface MeasureRate {
  MeasureItemID: string
  MeasureItemName: string | null
  CheckObj: number
  /** From 0 to 1. */
  PassRate: number
}

export interface MeasuredCategory {
  name: string
  MeasureItemID: string
}

/**
 * The order here is the order of the series: `series[0]` holds the rates of `CheckObj` 1.
 */
export const MEASURING_PARTIES = [
  { CheckObj: 1, name: '施工', color: SERIES_COLORS.SKY },
  { CheckObj: 2, name: '监理', color: '#5ACD85' },
  { CheckObj: 3, name: '甲方', color: SERIES_COLORS.SALMON },
] as const

const measureRates = serverAction<{ PrimaryContractRangeID: string }, MeasureRate[] | null>('GetMeasurePassRate')

export async function GetMeasurePassRate(PrimaryContractRangeID: string): Promise<BarChartRates<MeasuredCategory>> {
  const rows = (await measureRates({ PrimaryContractRangeID })) ?? []
  // An item can have a row for each party, but it must be a category only once.
  const categories = distinct(rows, 'MeasureItemID').map(({ MeasureItemID, MeasureItemName }) => ({
    MeasureItemID,
    name: MeasureItemName ?? '',
  }))
  const rateOf = (item: string, party: number) => {
    const row = rows.find(({ MeasureItemID, CheckObj }) => MeasureItemID === item && CheckObj === party)
    // 0.8567 becomes '85.67'. A bare '0' means that the party has no row for the item; a row with
    // a rate of 0 gives '0.00'.
    return row ? rateText(sumCounts(row.PassRate)) : '0'
  }
  return {
    categories,
    series: MEASURING_PARTIES.map(({ CheckObj }) =>
      categories.map(({ MeasureItemID }) => rateOf(MeasureItemID, CheckObj)),
    ),
  }
}

const timelyRates = serverAction<
  { ContractRangeID: string; ProID: string },
  { Name: string | null; CCount: number }[] | null
>('ProcessAcceptanceGetProcessAcceptanceTimelyPassRate')

export async function ProcessAcceptanceGetProcessAcceptanceTimelyPassRate(
  ContractRangeID: string,
  ProID: string,
): Promise<BarChartRates> {
  const rows = (await timelyRates({ ContractRangeID, ProID })) ?? []
  // `CCount` is already in percent, so it is only formatted: 85 becomes '85.00', and a missing
  // value '0.00'.
  return {
    categories: rows.map(({ Name }) => ({ name: Name ?? '' })),
    series: [rows.map(({ CCount }) => sumCounts(CCount).toFixed(2))],
  }
}
