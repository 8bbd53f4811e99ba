import { MAX_TEXT_LENGTH } from '../../src/config/limits'
import { Refusal, State } from '../envelope'

/** Longest text in fields that users don't type: lists of ids, of files, and of marks on plans are sent as one text. */
const MAX_VALUE_LENGTH = 200_000
const GENERATED_FIELDS = /(ID|Id|Str|Url|Json|Imgs?|Pics?|Attachment|Appendix)$/
/** The field that holds a whole photo as text, from which the server reads an invoice. */
const PICTURE = 'ImgBase'
const MAX_PICTURE_LENGTH = 20_000_000
/** Levels of records within records; no page sends more. */
const MAX_DEPTH = 16
const MAX_ROWS = 20_000

const isPlain = (value: unknown) => typeof value === 'string' || typeof value === 'number'
const isPlainOrFlag = (value: unknown) => typeof value !== 'object'
const isObject = (value: unknown) => typeof value === 'object'
const isWords = (value: unknown) => isPlain(value) && String(value).length <= MAX_TEXT_LENGTH
/** Amounts of money may be text, as users typed them. */
const isAmount = (value: unknown) => isPlain(value) && Number.isFinite(Number(value))
const isTime = (value: unknown) => isPlain(value) && (value === '' || !Number.isNaN(new Date(value).getTime()))

/** What a field may hold, by its name. The first pattern that fits the name decides. */
const kinds: [name: RegExp, isGood: (value: unknown) => boolean][] = [
  // "IsMark" holds the marks on a plan; all other names that begin with "Is" are flags, even "IsOutDate".
  [/^IsMark$/, () => true],
  [/^([Ii]s|Have)[A-Z]/, isPlainOrFlag],
  [/Url$/, (value) => typeof value === 'string'],
  [/(ID|Id|Str|Address|Mobile|Code|Number|ObjIndex|Quantity|Temperature|Attachment|Appendix)$/, isPlain],
  [/Amount(Tax)?$/, isAmount],
  [/(Name|No|Description|Desciption|Directions|Content|Opinion|Remarks?|Title)$/, isWords],
  [
    /(Reasons?|Expla(in|nation)|Describe|Supplement|Solution|Position|Point|Vehicle|UsePart|Spec|Note|Theme|Unit|(Column|Target)Value)$/,
    isWords,
  ],
  [/^(Material|MaterialAcceptanceItem|Equipment|Device|Type)Model$|^string1$/, isWords],
  // Refuses null in lists of pictures and files: phones fail when they show such a row.
  [/(Img|Image|Images|File|Pic)List$/, (value) => Array.isArray(value) && !value.includes(null)],
  [/(List|Items|Model|SiteLog)$/, isObject],
  // Records and lists whose names lack an ending like "List" or "Model".
  [/^(MaterialAcceptance(Tracking)?|MaterialSealing|OutputPayment|ProblemTracking|SupervisorLog|Question)$/, isObject],
  [/^(ids|texts|pics|taken|onlineImg|customer_problem(_delete)?)$/, isObject],
  // Settings of an approval, which phones send back as they got them.
  [/^(Deadline|WorkDayEnum)$/, () => true],
  [/^[A-Z]\w*(Time|Date)$/, isTime],
  // A filter may send a list in these fields, e.g. several states.
  [/(Type|Status|Value|Json)$/, (value) => isPlainOrFlag(value) || Array.isArray(value)],
]

const kindOf = (name: string) => kinds.find(([names]) => names.test(name))?.[1]

/** Whether a number in this field is stored as text. Measured values stay numbers. */
const isText = (name: string) =>
  /(Str|Address|Mobile|IDCard|Attachment|Appendix|Invoice(Number|Code))$/.test(name) ||
  (kindOf(name) === isWords && !name.endsWith('Value'))

/** Checks a value and everything in it. `name` is null for the whole content and for rows of a list. */
function check(name: string | null, value: unknown, depth: number): void {
  if (value === null || value === undefined) return
  if (depth > MAX_DEPTH || (Array.isArray(value) && value.length > MAX_ROWS))
    throw new Refusal('提交的内容太多', State.refused)
  const longest =
    name === PICTURE
      ? MAX_PICTURE_LENGTH
      : !depth || GENERATED_FIELDS.test(name ?? '')
        ? MAX_VALUE_LENGTH
        : MAX_TEXT_LENGTH
  if (typeof value === 'string' && value.length > longest) throw new Refusal('文字太长，请删减后重试', State.refused)
  const isGood = name === null ? undefined : kindOf(name)
  if (isGood && !isGood(value)) {
    throw new Refusal(
      isPlain(value) && isGood === isWords ? '文字太长，请删减后重试' : `${name}格式不正确`,
      State.refused,
    )
  }
  if (typeof value !== 'object') return
  const fields = value as Record<string, unknown>
  for (const [key, part] of Object.entries(value)) {
    // Drops records and lists in unknown fields: phones send private data along, which no other user may get.
    if (!Array.isArray(value) && part && typeof part === 'object' && !kindOf(key)) delete fields[key]
    // Stores the number as text: pages that search or show this field would fail on a number.
    else if (typeof part === 'number' && isText(key)) fields[key] = String(part)
    else check(Array.isArray(value) ? null : key, part, depth + 1)
  }
}

/**
 * Refuses a request content with wrong or oversized fields. Removes records and lists from its unknown fields, and
 * turns numbers in its text fields into text.
 */
export const checkAndCleanRequestFields = (content: unknown): void => check(null, content, 0)
