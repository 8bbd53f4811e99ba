import { rateText } from '@/services/measuredQuantity/rules'

/** "93.33"; "0.00" of nothing. A server may leave out a part that is 0. */
export const percentText = (part: number, whole: number): string => rateText(part && Number(whole) ? part / whole : 0)

/** In percent, as it is where two decimals say it all, else as the text with two. */
export function trimmedRate(percent: number | string | null | undefined): number | string {
  const value = Number(Number(percent ?? 0).toPrecision(12)) || 0
  const text = rateText(value / 100)
  return Number(text) === value ? value : text
}

/** The same of a part. */
export const trimmedPercent = (part: number, whole: number) => trimmedRate(whole ? (part / whole) * 100 : 0)
