import { formatDate, timeDistance, weekBounds } from './dates'
import { hash } from './hash'
import { distinct, filterBy } from './lists'
import { formatCurrency } from './numbers'

declare global {
  interface Number {
    currencyFormat(prefix: string, groupSize?: number, decimals?: number): string
  }
  interface Date {
    Format(pattern: string): string
    distanceString(other: Date): string
    weekStartAndEnd(): [monday: string, sunday: string]
  }
  interface String {
    getHash(): string
  }
  interface Array<T> {
    objectFilter(wanted: Partial<T>): T[]
    objectFilter<Field extends keyof T>(field: Field, value: T[Field]): T[]
    unique(field?: keyof T): T[]
  }
}

function install<T>(prototype: T, methods: Record<string, (this: T, ...args: never[]) => unknown>) {
  for (const [name, value] of Object.entries(methods)) {
    // Not enumerable, so that a `for…in` loop over a list skips the methods.
    Object.defineProperty(prototype, name, { value, configurable: true, writable: true })
  }
}

install(Number.prototype, {
  currencyFormat(prefix: string, groupSize?: number, decimals?: number) {
    return formatCurrency(Number(this), prefix, groupSize, decimals)
  },
})

install(Date.prototype, {
  Format(pattern: string) {
    return formatDate(this, pattern)
  },
  distanceString(other: Date) {
    return timeDistance(this, other)
  },
  weekStartAndEnd() {
    return weekBounds(this)
  },
})

install(String.prototype, {
  getHash() {
    return hash(String(this))
  },
})

install(Array.prototype as Record<string, unknown>[], {
  objectFilter(wanted: string | Record<string, unknown>, value?: unknown) {
    return filterBy(this, typeof wanted === 'string' ? { [wanted]: value } : wanted)
  },
  unique(field?: string) {
    return distinct(this, field)
  },
})
