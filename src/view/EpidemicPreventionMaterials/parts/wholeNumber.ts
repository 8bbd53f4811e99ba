/**
 * For a field that takes whole numbers: a decimal part goes at once, with whatever is typed behind its point, so that
 * "12.75" never becomes 1275.
 */
export function wholeNumbers() {
  let cut: string | null = null
  return {
    format(text: string): string {
      const whole = (/^\d*/.exec(text)?.[0] ?? '').replace(/^0+(?=\d)/, '')
      if (text.includes('.')) return cut = whole
      if (cut !== null && whole.length > cut.length && whole.startsWith(cut)) return cut
      if (whole !== cut) cut = null
      return whole
    },
    /** The user is done with the number. */
    end() { cut = null },
  }
}
