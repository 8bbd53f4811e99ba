export type FieldValue = string | number | null | undefined

/** A number or a sign; neither at the end of the text. */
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

/** Reckons with numbers, the four operations, signs and parentheses; anything else is invalid. */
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

/** As a field shows it: with two decimals, unless it has fewer. */
function shown(result: number): string | number {
  if (!Number.isFinite(result)) return ''
  const rounded = result.toFixed(2)
  return Number(rounded) === result ? result : rounded
}

/** A name in brackets; several brackets at its end belong to it. */
const REFERENCE = /\[[^\]]*\]*/g

/** What a formula comes to, or an empty text. `valueOf` answers undefined for a name that no field bears. */
export function evaluate(formula: string | null | undefined, valueOf: (name: string) => FieldValue): string | number {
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
    // Somebody may have typed more parentheses than the stack holds.
    if (error instanceof Invalid || error instanceof RangeError) return ''
    throw error
  }
}
