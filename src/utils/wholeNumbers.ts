/**
 * For a field that takes whole numbers: a decimal part goes at once, with whatever is typed behind its point, so that
 * "12.75" never becomes 1275. With `signed` they may be below 0.
 */
export function wholeNumbers({ signed = false } = {}) {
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
    /** The user is done with the number. */
    end() {
      cut = null
    },
  }
}
