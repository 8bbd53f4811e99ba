/** The amount in groups of digits, "-1,234.50"; without decimals it keeps those that it has. */
export function formatCurrency(amount: number, prefix = '', groupSize = 3, decimals = 0): string {
  const [whole = '', fraction] = (decimals ? amount.toFixed(decimals) : String(amount)).replace('-', '').split('.')
  const groups: string[] = []
  for (let end = whole.length; end > 0; end -= groupSize) groups.unshift(whole.slice(Math.max(0, end - groupSize), end))
  return `${prefix}${amount < 0 ? '-' : ''}${groups.join(',')}${fraction ? `.${fraction}` : ''}`
}

/** Counts that a server leaves out, since there is nothing to count, are 0; some send them as text. */
export const total = (...counts: (number | string | null | undefined)[]) =>
  counts.reduce<number>((sum, count) => sum + (Number(count) || 0), 0)
