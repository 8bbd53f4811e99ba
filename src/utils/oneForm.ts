import { NUMERIC_FIELDS, TEXT_FIELDS } from './fieldTypes'

const ID = '[\\dA-F]{8}(?:-[\\dA-F]{4}){3}-[\\dA-F]{12}'
/** One id, or several joined by commas. */
const IDS = new RegExp(`^(?:${ID},?)+$`, 'i')
const ID_LENGTH = 36
const FIRST_DASH = 8
const DASH = 45
const NINE = 57

/** Fields with credentials stay unchanged, even if they look like ids: they must be sent back exactly. */
const CREDENTIAL = /token|secret|^accesskey/i

const FLAG_NAME = /^(?:I[sS][A-Z]|is(?:company|deleted)$)/
const FLAGS: Record<string, unknown> = { true: true, false: false, 1: 1, 0: 0 }
const LONGEST_FLAG = 5

/** Fields with these endings hold a number: a code, a count or a rate. `fieldTypes.ts` lists all other fields. */
const NUMERIC_NAME = /(?:Burst|Count|Credits?|Limit|Mode|Num|Percent|Quantity|Rate|Score|State|Status|Sum|Total|Type)$/
/** A text with leading zeros stays a text. So does one with more digits than a number can hold exactly. */
const NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/

/** "2027-01-08T09:30:00" or "2027/1/8 9:30:00". Leaves out times with a time zone: credentials contain some. */
const TIME = /^\d{4}(?:-\d\d-\d\dT|\/\d\d?\/\d\d? )\d\d?:\d\d[\d:.]*$/

/** Writes the time as pages show and sort it: with a space in place of the "T", and two digits in each part. */
const tidyTime = (time: string) =>
  time
    .replace('T', ' ')
    .replace(/\..*/, '')
    .replace(/\b\d\b/g, '0$&')

function smallId(text: string): string {
  if (text.length < ID_LENGTH || text.charCodeAt(FIRST_DASH) !== DASH) return text
  const small = text.toLowerCase()
  return small !== text && IDS.test(text) ? small : text
}

/**
 * Unifies ids, flags, numbers and times in parsed JSON, which it changes in place. Some actions of the server write ids
 * in capital letters, and flags and numbers as texts: the text "0" would count as set, and "1" equals no state. Ids
 * inside longer texts and addresses stay.
 */
export function normalizeServerValues<T>(value: T): T {
  if (typeof value === 'string') return smallId(value) as T
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index++) value[index] = normalizeServerValues(value[index] as unknown)
  } else if (typeof value === 'object' && value !== null) tidyRecord(value as Record<string, unknown>)
  return value
}

const isNumeric = (name: string) => NUMERIC_FIELDS.has(name) || (NUMERIC_NAME.test(name) && !TEXT_FIELDS.has(name))

function tidyText(name: string, text: string): unknown {
  if (text.length <= LONGEST_FLAG && FLAG_NAME.test(name)) return FLAGS[text.toLowerCase()] ?? text
  // Long lists are read much faster if ids and texts that begin with a letter skip these patterns.
  if (text.length < ID_LENGTH && text.charCodeAt(0) <= NINE) {
    if (NUMBER.test(text)) return isNumeric(name) ? Number(text) : text
    if (TIME.test(text)) return tidyTime(text)
  }
  return smallId(text)
}

function tidyRecord(record: Record<string, unknown>) {
  for (const name in record) {
    const value = record[name]
    if (typeof value === 'string') {
      const tidy = tidyText(name, value)
      if (tidy !== value && !CREDENTIAL.test(name)) record[name] = tidy
    } else if (typeof value === 'object') normalizeServerValues(value)
  }
}
