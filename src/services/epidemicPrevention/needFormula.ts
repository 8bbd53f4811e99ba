import { UserError } from '@/utils/userError'

const WORKERS = '[已返工人数]'

/** A number as a fraction, which avoids rounding errors. */
type Exact = [numerator: bigint, denominator: bigint]

const operations: Record<string, (one: Exact, other: Exact) => Exact> = {
  '+': ([a, b], [c, d]) => [a * d + c * b, b * d],
  '-': ([a, b], [c, d]) => [a * d - c * b, b * d],
  '*': ([a, b], [c, d]) => [a * c, b * d],
  '/': ([a, b], [c, d]) => [a * d, b * c],
}

function exactOf(number: string): Exact {
  const [whole = '', fraction = ''] = number.split('.')
  return [BigInt(whole + fraction), 10n ** BigInt(fraction.length)]
}

function numberOf([numerator, denominator]: Exact): number | null {
  if (!denominator) return null
  let [divisor, rest] = [numerator, denominator]
  while (rest) [divisor, rest] = [rest, divisor % rest]
  const value = Number(numerator / divisor) / Number(denominator / divisor)
  return Number.isFinite(value) ? value : null
}

const mistakeIn = (expression: string) => new UserError(`物资需求公式有误，请联系管理员：${expression}`)

const TOKEN = /\s*(?:(\d+(?:\.\d+)?)|([-+*/()]))/y

function tokensOf(expression: string): string[] {
  const text = expression.trimEnd()
  const tokens: string[] = []
  TOKEN.lastIndex = 0
  for (let end = 0; end < text.length; end = TOKEN.lastIndex) {
    const [, number, sign] = TOKEN.exec(text) ?? []
    if (!number && !sign) throw mistakeIn(expression)
    tokens.push((number ?? sign)!)
  }
  return tokens
}

/** Calculates a formula. Its text is parsed, never run as code. */
function evaluate(expression: string): Exact {
  const tokens = tokensOf(expression)
  const fail = (): never => {
    throw mistakeIn(expression)
  }

  function operand(): Exact {
    const token = tokens.shift() ?? fail()
    if (token === '(') {
      const inner = sum()
      return tokens.shift() === ')' ? inner : fail()
    }
    if (token === '-') {
      // A minus sign may precede a number or a parenthesis, but not another minus sign.
      const [numerator, denominator] = tokens[0] === '-' ? fail() : operand()
      return [-numerator, denominator]
    }
    return /\d/.test(token) ? exactOf(token) : fail()
  }

  /** Applies operators of equal precedence from left to right. */
  function chain(signs: string, part: () => Exact): Exact {
    let value = part()
    while (tokens[0] && signs.includes(tokens[0])) value = operations[tokens.shift()!]!(value, part())
    return value
  }
  const product = () => chain('*/', operand)
  const sum = (): Exact => chain('+-', product)

  const value = sum()
  return tokens.length ? fail() : value
}

/**
 * Calculates the needed quantity by a formula such as "[已返工人数]*2+10", in which the text in brackets stands for the
 * number of workers. `need` is null after a division by zero. Throws if the text is no formula.
 */
export function calculateNeededQuantity(formula: string, workers: number): { expression: string; need: number | null } {
  const expression = formula.replace(WORKERS, String(workers))
  return { expression, need: numberOf(evaluate(expression)) }
}
