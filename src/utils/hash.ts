const PRIMES = [0x9e3779b1, 0x85ebca77, 0xc2b2ae3d] as const

const spread = (value: number) => {
  const half = Math.imul(value ^ (value >>> 16), PRIMES[1])
  return Math.imul(half ^ (half >>> 13), PRIMES[2])
}

const digits = (value: number) => (value >>> 0).toString(36).padStart(7, '0')

/**
 * A short hash of a text: 64 bits as letters and digits. It must never change, since stored files are found by it. It
 * begins with a letter, so that it can't be read as a number.
 */
export function hash(text: string): string {
  let low = 0x243f6a88
  let high = 0x13198a2e
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index)
    low = Math.imul(low ^ code, PRIMES[0])
    high = Math.imul(high ^ code, PRIMES[1])
    low ^= low >>> 15
    high ^= high >>> 13
  }
  return `h${digits(spread(low))}${digits(spread(high))}`
}
