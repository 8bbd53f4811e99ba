/** Reads "1.25" as 125 with 2 decimal places; null if the text is no number. */
function read(value: string | number | null | undefined): [digits: bigint, places: number] | null {
  const [, sign = '', whole = '', fraction = ''] = /^\s*([+-]?)(\d*)\.?(\d*)\s*$/.exec(plain(value)) ?? []
  if (!whole && !fraction) return null
  return [BigInt(`${whole}${fraction}`) * (sign === '-' ? -1n : 1n), fraction.length]
}

/** The value as text. `String` would write very small numbers with an exponent: "1e-7". */
const plain = (value: string | number | null | undefined) =>
  typeof value === 'number' && /e/.test(String(value)) ? value.toFixed(12) : String(value ?? '')

const at = ([digits, places]: [bigint, number], wanted: number) => digits * 10n ** BigInt(wanted - places)

function combine<Result>(
  values: readonly (string | number | null | undefined)[],
  work: (digits: bigint[], places: number) => Result,
): Result | null {
  const parts = values.map(read)
  if (parts.includes(null)) return null
  const known = parts as [bigint, number][]
  const places = Math.max(0, ...known.map(([, count]) => count))
  return work(
    known.map((part) => at(part, places)),
    places,
  )
}

const numberOf = (digits: bigint, places: number) => Number(digits) / 10 ** places

/** The sum of decimals, without rounding errors; null if one of them is no number. */
export const sumOfDecimals = (values: readonly (string | number | null | undefined)[]): number | null =>
  combine(values, (digits, places) =>
    numberOf(
      digits.reduce((sum, each) => sum + each, 0n),
      places,
    ),
  )

/** Whether the sum of the parts is exactly the whole; false if one of them is no number. */
export const isExactSum = (
  whole: string | number | null,
  parts: readonly (string | number | null | undefined)[],
): boolean =>
  combine([whole, ...parts], ([total, ...digits]) => digits.reduce((sum, each) => sum + each, 0n) === total) ?? false

/** The product of two decimals, without rounding errors; null if one of them is no number. */
export function productOfDecimals(one: string | number | null, other: string | number | null): number | null {
  const [first, second] = [read(one), read(other)]
  return first && second && numberOf(first[0] * second[0], first[1] + second[1])
}

/** Rounds by the written digits, not by the binary value: 1.005 gives "1.01", and -1.005 gives "-1.01". */
export const roundedText = (value: number, places = 2) =>
  ((Math.sign(value) * Math.round(Number(`${plain(Math.abs(value))}e${places}`))) / 10 ** places).toFixed(places)

/** Removes from a typed text what can't belong to a decimal: keeps a minus sign at its start, digits and one point. */
export function keepDecimalCharacters(typed: string): string {
  const [whole = '', ...fraction] = typed
    .replaceAll('。', '.')
    .replace(/[^\d.-]/g, '')
    .replace(/(?!^)-/g, '')
    .split('.')
  return fraction.length ? `${whole}.${fraction.join('')}` : whole
}
