const ID = '[\\dA-F]{8}(?:-[\\dA-F]{4}){3}-[\\dA-F]{12}'
/** One id, or several joined by commas. */
const IDS = new RegExp(`^(?:${ID},?)+$`, 'i')

/** "2027-01-08T09:30:00" or "2027/1/8 9:30". Leaves out times with a time zone: credentials contain some. */
const TIME = /^\d{4}(?:-\d\d-\d\dT|[-/]\d\d?[-/]\d\d? )\d\d?:\d\d[\d:.]*$/
/** The length of "2027-01-08 09:30:00". */
const TIME_LENGTH = 19

/** Must be sent back exactly, even if they look like ids. `Msg` and `Callback` of a login are credentials. */
const CREDENTIAL = /token|secret|^accesskey|^(?:msg|callback)$/i

const FLAG = /^(?:[Ii]s|IS)[A-Z]|^is(?:company|deleted)$/
const FLAGS: Record<string, unknown> = { true: true, false: false, 1: 1, 0: 0 }

/**
 * Endings of the fields that hold numbers; "^" marks a whole name. A number in any other field stays as the server
 * writes it: room "101" and invoice "30271600" are texts.
 */
const NUMERIC_ENDINGS = `
  AbnormalNumber AcceptanceNode AcceptanceSubject Acount AfterPaymentAmount AuditDimension Average Bcount Burst
  CheckObj CheckResult Classify ColumnProperties CombinedPrice ConfirmAmount CorrectNumber Count Credit Credits
  CumulativeAmount Deduction DeductionAmount EntryNumber Enum FillEimension Flag FloorForSale FollowNumber Frequency
  GroupNumber Hour Index InspectionNumber int1 int2 ItemLevel Items LastCumulativeValue LearnTime ^Level Limit
  LimitTime Method Mode ModuleCode MonitorLevel NewOutputValue Num ^Number Page Pages Percent Percentage1 Period
  Points ProblemNumber ProjectNumber Proportion ProvisionalAmount Quantity Rank (?<!Tax)Rate RegionNumber ReworkNumber
  ^Schedule Score Size State Status SubmitResult Sum SumCountAll SumPrice SumTatal Total TotalNumber
  (?<!File|Platform)Type UndetectedNumber Weights WorkDay`
const NUMERIC = new RegExp(`(?:${NUMERIC_ENDINGS.trim().split(/\s+/).join('|')})$`)
const NUMBER = /^-?(?:0|[1-9]\d*)(?:\.\d+)?$/

/**
 * Returns the number that a text holds. Codes stay texts: they have leading zeros, or more digits before the point than a
 * number can hold exactly.
 */
function readNumber(text: string): unknown {
  const number = Number(text)
  return Number.isSafeInteger(Math.trunc(number)) && NUMBER.test(text) ? number : text
}

/** Writes a time as pages show and sort it: with a space in place of the "T", and two digits in each part. */
const tidyTime = (time: string) =>
  time[10] === 'T'
    ? `${time.slice(0, 10)} ${time.slice(11, TIME_LENGTH)}`
    : time.replace(/\b\d\b/g, '0$&').slice(0, TIME_LENGTH)

/** Recognises ids and times by their form. */
function readText(text: string): string {
  // Long lists are read much faster if most texts skip the patterns.
  if (text[8] === '-') {
    const small = text.toLowerCase()
    return small !== text && IDS.test(text) ? small : text
  }
  if ((text[4] !== '-' && text[4] !== '/') || (text[10] === ' ' && text.length === TIME_LENGTH)) return text
  return TIME.test(text) ? tidyTime(text) : text
}

type Reader = (text: string) => unknown

function createReader(name: string): Reader {
  if (CREDENTIAL.test(name)) return (text) => text
  if (FLAG.test(name)) return (text) => FLAGS[text.toLowerCase()] ?? text
  if (NUMERIC.test(name)) return readNumber
  return readText
}

/** How the texts of a field are read, by its name. */
const readers = new Map<string, Reader>()

/** Reads a single text of a response, as the field `name` would hold it. */
export function readServerText(name: string, text: string): unknown {
  let read = readers.get(name)
  if (!read) readers.set(name, (read = createReader(name)))
  return read(text)
}

/**
 * Unifies ids, flags, numbers and times in parsed JSON, which it changes in place. Some servers write ids in capital
 * letters, and flags and numbers as texts: the text "0" would count as set, and "1" equals no state.
 */
export function normalizeServerValues<T>(value: T): T {
  if (typeof value === 'string') return readText(value) as T
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index++) value[index] = normalizeServerValues(value[index] as unknown)
  } else if (typeof value === 'object' && value !== null) {
    const record = value as Record<string, unknown>
    for (const name in record) {
      const field = record[name]
      if (typeof field === 'object') normalizeServerValues(field)
      else if (typeof field === 'string') {
        const read = readServerText(name, field)
        if (read !== field) record[name] = read
      }
    }
  }
  return value
}
