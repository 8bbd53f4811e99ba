/** A count or a warning of the first level, a rate or one of the second, people who are there. */
const COLORS = { red: 'var(--color-warning)', orange: 'var(--color-orange)', green: 'var(--color-teal)' }
export type Tone = keyof typeof COLORS

export const toneStyle = (tone: Tone | undefined) => (tone ? { '--tone': COLORS[tone] } : undefined)

/** Most pages count something and tell how much of it is good. */
export const countAndRate = (count: string, rate: string) =>
  [
    { text: count, tone: 'red' },
    { text: rate, tone: 'orange', unit: '%' },
  ] as const
