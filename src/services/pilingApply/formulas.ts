export type FormulaFieldValue = string | number | null | undefined

/** Matches a number or a sign as group 1. At the end of the text the group is empty. */
const TOKEN = /[ \t\r\n]*(?:((?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?|[-+*/()])|$)/y

class Invalid extends Error {}

function tokensOf(text: string): string[] {
  const tokens: string[] = []
  TOKEN.lastIndex = 0
  for (;;) {
    const found = TOKEN.exec(text)
    if (!found) throw new Invalid()
    if (found[1] === undefined) return tokens
    tokens.push(found[1])
  }
}

/** Calculates with numbers, the four operations, signs and parentheses. Throws `Invalid` for anything else. */
function calculate(text: string): number {
  const tokens = tokensOf(text)
  let next = 0

  function factor(): number {
    const token = tokens[next++]
    if (token === '-') return -factor()
    if (token === '+') return factor()
    if (token === '(') {
      const value = sum()
      if (tokens[next++] !== ')') throw new Invalid()
      return value
    }
    if (token === undefined || !/\d/.test(token)) throw new Invalid()
    return Number(token)
  }

  function term(): number {
    let value = factor()
    while (tokens[next] === '*' || tokens[next] === '/')
      value = tokens[next++] === '*' ? value * factor() : value / factor()
    return value
  }

  function sum(): number {
    let value = term()
    while (tokens[next] === '+' || tokens[next] === '-')
      value = tokens[next++] === '+' ? value + term() : value - term()
    return value
  }

  const value = sum()
  if (next < tokens.length) throw new Invalid()
  return value
}

/** Rounds a result for its field: to a text with two decimals, unless it has fewer. */
function shown(result: number): string | number {
  if (!Number.isFinite(result)) return ''
  const rounded = result.toFixed(2)
  return Number(rounded) === result ? result : rounded
}

/** A field name in brackets. The name may itself end with brackets: "[层]]" refers to the field "层]". */
const REFERENCE = /\[[^\]]*\]*/g

/** Calculates a formula. Returns an empty text if it is invalid, or if `valueOf` returns undefined for a field name. */
export function evaluateFormula(
  formula: string | null | undefined,
  valueOf: (name: string) => FormulaFieldValue,
): string | number {
  try {
    return shown(
      calculate(
        (formula ?? '').replace(REFERENCE, (reference) => {
          const value = valueOf(reference.slice(1, -1))
          if (value === undefined) throw new Invalid()
          return `(${value ?? ''})`
        }),
      ),
    )
  } catch (error) {
    // Too many nested parentheses overflow the stack: that throws a RangeError.
    if (error instanceof Invalid || error instanceof RangeError) return ''
    throw error
  }
}
