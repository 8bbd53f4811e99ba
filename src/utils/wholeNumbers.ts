/**
 * Formats a field for whole numbers while the user types. Digits after a decimal point are dropped, so that "12.75"
 * becomes 12, not 1275. `signed` allows negative numbers.
 */
export function createWholeNumberFormat({ signed = false } = {}) {
  const start = signed ? /^-?\d*/ : /^\d*/
  let cut: string | null = null
  return {
    format(text: string): string {
      const whole = start.exec(text)![0].replace(/^(-?)0+(?=\d)/, '$1')
      if (text.includes('.')) return (cut = whole)
      if (cut !== null && whole.length > cut.length && whole.startsWith(cut)) return cut
      if (whole !== cut) cut = null
      return whole
    },
    /** Call this when the user leaves the field: digits that he types later count again. */
    end() {
      cut = null
    },
  }
}
