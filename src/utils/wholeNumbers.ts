/**
 * Formats a field for whole numbers while the user types. Digits after a decimal point are dropped, so that "12.75"
 * becomes 12, not 1275. `signed` allows negative numbers.
 */
export function createWholeNumberFormat({ signed = false } = {}) {
  const start = signed ? /^-?\d*/ : /^\d*/
  /** What the field showed when a decimal point was typed: further digits don't change it. Null without a point. */
  let cut: string | null = null
  return {
    format(text: string): string {
      const hasPoint = text.includes('.')
      if (!hasPoint && cut !== null && text.startsWith(cut)) return cut
      const whole = start.exec(text)![0].replace(/^(-?)0+(?=\d)/, '$1')
      // Shows 0 for a point without a digit before it. If the field stayed empty, it would drop all further digits.
      const shown = hasPoint && !/\d/.test(whole) ? '0' : whole
      cut = hasPoint ? shown : null
      return shown
    },
    /** Call this when the user leaves the field: digits that he types later count again. */
    end() {
      cut = null
    },
  }
}
