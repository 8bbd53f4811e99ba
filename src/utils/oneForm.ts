const ID = '[\\dA-F]{8}(?:-[\\dA-F]{4}){3}-[\\dA-F]{12}'
/** One id, or several joined by commas. */
const IDS = new RegExp(`^(?:${ID},?)+$`, 'i')
const ID_LENGTH = 36
const FIRST_DASH = 8
const DASH = 45

/** Fields with credentials stay unchanged, even if they look like ids: they must be sent back exactly. */
const CREDENTIAL = /token|secret|^accesskey/i

const FLAG_NAME = /^(?:I[sS][A-Z]|isdeleted$)/
const FLAGS: Record<string, unknown> = { true: true, false: false, 1: 1, 0: 0 }
const LONGEST_FLAG = 5
/** Fields that hold the state of a record as a number. */
const STATES = new Set(['Status', 'InspectionStatus', 'CheckStatus'])
const STATE_NUMBER = /^\d{1,3}$/

function smallId(text: string): string {
  if (text.length < ID_LENGTH || text.charCodeAt(FIRST_DASH) !== DASH) return text
  const small = text.toLowerCase()
  return small !== text && IDS.test(text) ? small : text
}

/**
 * Unifies ids, flags and states in parsed JSON, which it changes in place. Some actions of the server write ids in
 * capital letters, and flags and states as texts: the flag "0" would count as set. Ids inside longer texts and
 * addresses stay.
 */
export function normalizeServerValues<T>(value: T): T {
  if (typeof value === 'string') return smallId(value) as T
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index++) value[index] = normalizeServerValues(value[index] as unknown)
  } else if (typeof value === 'object' && value !== null) tidyRecord(value as Record<string, unknown>)
  return value
}

function tidyText(name: string, text: string): unknown {
  if (text.length <= LONGEST_FLAG) {
    if (FLAG_NAME.test(name)) return FLAGS[text.toLowerCase()] ?? text
    if (STATES.has(name) && STATE_NUMBER.test(text)) return Number(text)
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
