import { rateText } from '@/services/measuredQuantity/rules'

/** The part in percent of the whole: "93.33". Returns "0.00" when the whole is 0 or the part is missing. */
export const percentText = (part: number, whole: number): string => rateText(part && Number(whole) ? part / whole : 0)

/** Returns a percentage with more than two decimals as a text with two, and any other as a number. */
export function shortenPercentage(percent: number | string | null | undefined): number | string {
  const value = Number(Number(percent ?? 0).toPrecision(12)) || 0
  const text = rateText(value / 100)
  return Number(text) === value ? value : text
}

/** The part in percent of the whole: a number, or a text with two decimals if it has more. */
export const shortPercentageOf = (part: number, whole: number) => shortenPercentage(whole ? (part / whole) * 100 : 0)
