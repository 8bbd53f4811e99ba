/** Red: counts and first-level warnings. Orange: rates and second-level warnings. Green: people who came to work. */
const COLORS = { red: 'var(--color-warning)', orange: 'var(--color-orange)', green: 'var(--color-teal)' }
export type FigureTone = keyof typeof COLORS

export const figureToneStyle = (tone: FigureTone | undefined) => (tone ? { '--tone': COLORS[tone] } : undefined)

/** The captions for a page with two totals: a count and a rate. */
export const countAndRateCaptions = (count: string, rate: string) =>
  [
    { text: count, tone: 'red' },
    { text: rate, tone: 'orange', unit: '%' },
  ] as const
