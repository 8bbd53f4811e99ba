/** Writes an amount with grouped digits: "-1,234.50". If `decimals` is 0, the amount keeps its own decimals. */
export function formatCurrency(amount: number, prefix = '', groupSize = 3, decimals = 0): string {
  const [whole = '', fraction] = (decimals ? amount.toFixed(decimals) : String(amount)).replace('-', '').split('.')
  const groups: string[] = []
  for (let end = whole.length; end > 0; end -= groupSize) groups.unshift(whole.slice(Math.max(0, end - groupSize), end))
  return `${prefix}${amount < 0 ? '-' : ''}${groups.join(',')}${fraction ? `.${fraction}` : ''}`
}

/** Adds up counts from the server. Missing counts are 0; some servers send counts as text. */
export const sumCounts = (...counts: (number | string | null | undefined)[]) =>
  counts.reduce<number>((sum, count) => sum + (Number(count) || 0), 0)
