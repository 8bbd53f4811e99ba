import { LONGEST_TEXT } from '../../src/config/limits'
import { Refusal, State } from '../envelope'

/** Nobody types so much; but lists of ids, files and marks on plans come as one text, too. */
const LONGEST_VALUE = 200_000
const IS_MADE = /(ID|Id|Str|Url|Json|Imgs?|Pics?|Attachment|Appendix)$/
/** A photo comes as one text where the server is to read it. */
const PICTURE = 'ImgBase'
const LONGEST_PICTURE = 20_000_000
/** Records of records, as far as any page sends them. */
const DEEPEST = 16
const MOST_ROWS = 20_000

const isPlain = (value: unknown) => typeof value === 'string' || typeof value === 'number'
const isPlainOrFlag = (value: unknown) => typeof value !== 'object'
const isObject = (value: unknown) => typeof value === 'object'
const isWords = (value: unknown) => isPlain(value) && String(value).length <= LONGEST_TEXT
/** Money also comes as it was typed. */
const isAmount = (value: unknown) => isPlain(value) && Number.isFinite(Number(value))
const isTime = (value: unknown) => isPlain(value) && (value === '' || !Number.isNaN(new Date(value).getTime()))

/** What a field may hold says its name, in every area alike. */
const kinds: [name: RegExp, isGood: (value: unknown) => boolean][] = [
  // The marks on a plan; "IsOutDate" is no date.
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
  // Phones read each row, whoever has sent it.
  [/(Img|Image|Images|File|Pic)List$/, (value) => Array.isArray(value) && !value.includes(null)],
  [/(List|Items|Model|SiteLog)$/, isObject],
  // Records and lists that are called otherwise.
  [/^(MaterialAcceptance(Tracking)?|MaterialSealing|OutputPayment|ProblemTracking|SupervisorLog|Question)$/, isObject],
  [/^(ids|texts|pics|taken|onlineImg|customer_problem(_delete)?)$/, isObject],
  // Settings go back to the server as they came.
  [/^(Deadline|WorkDayEnum)$/, () => true],
  [/^[A-Z]\w*(Time|Date)$/, isTime],
  // Filters name several.
  [/(Type|Status|Value|Json)$/, (value) => isPlainOrFlag(value) || Array.isArray(value)],
]

const kindOf = (name: string) => kinds.find(([names]) => names.test(name))?.[1]

/** What was measured stays a number. */
const isText = (name: string) =>
  /(Str|Address|Mobile|IDCard|Attachment|Appendix|Invoice(Number|Code))$/.test(name) ||
  (kindOf(name) === isWords && !name.endsWith('Value'))

/** The content itself and the rows of a list have no name. */
function check(name: string | null, value: unknown, depth: number): void {
  if (value === null || value === undefined) return
  if (depth > DEEPEST || (Array.isArray(value) && value.length > MOST_ROWS))
    throw new Refusal('提交的内容太多', State.refused)
  const longest = name === PICTURE ? LONGEST_PICTURE : !depth || IS_MADE.test(name ?? '') ? LONGEST_VALUE : LONGEST_TEXT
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
    // Phones send along what they keep beside a record. Nobody reads it, and nobody else is to get it.
    if (!Array.isArray(value) && part && typeof part === 'object' && !kindOf(key)) delete fields[key]
    // Whoever searches a list, or shows it, takes this for a text: a single number would empty it for everybody.
    else if (typeof part === 'number' && isText(key)) fields[key] = String(part)
    else check(Array.isArray(value) ? null : key, part, depth + 1)
  }
}

/** Refuses what no action takes, before one has seen it, and leaves out lists and records that have no business here. */
export const checkFields = (content: unknown): void => check(null, content, 0)
