import { DBUtils } from '@/db'
import { formatDate } from './dates'

const COLUMNS = ['errmsg', 'trigger', 'errline', 'errcolumn', 'error', 'bugtime']

/** The log is sent to support with a user's feedback, so what gives access or was entered by people stays out. */
const PRIVATE_FIELD = /token|password|pwd|secret|signature|^((user)?ens|PostContent|Callback|config|request|headers)$/i
const PRIVATE_TEXT = /((?:token|password|pwd|secret|signature|\b(?:user)?ens)\w*["']?\s*[=:]\s*["']?)[^&\s"',}]+/gi

export interface ErrorPlace {
  trigger: string
  line: string | number
  column: number
}

/** The first line of a stack that names a script, in the form of either kind of browser. */
const FRAME = /^(?: +at (?:.*[ (])?|\S*@)(\w+:\/\/[^\s()]+?):(\d+):(\d+)\)?$/m

/** Where an error arose, as far as it tells. */
export function placeOf(error: unknown): ErrorPlace | null {
  const [, trigger, line, column] = FRAME.exec(String((Object(error) as Partial<Error>).stack)) ?? []
  return trigger ? { trigger, line: Number(line), column: Number(column) } : null
}

interface Answer {
  State?: number
  Msg?: string
}

interface Failure extends Answer {
  message?: unknown
  code?: unknown
  data?: Answer | null
  config?: { url?: string }
}

const withoutSecrets = (text: string) => text.replace(PRIVATE_TEXT, '$1…')

/** A successful answer may carry the login token as its message. */
function answerText({ data, config, ...answer }: Failure): string {
  const { State, Msg } = { ...answer, ...data }
  return Msg && State !== 1 ? Msg : `State ${State} ${config?.url ?? ''}`.trim()
}

function recordText(record: object): string {
  try {
    return JSON.stringify(record, (field, value: unknown) => (PRIVATE_FIELD.test(field) ? undefined : value))
  } catch {
    // It contains itself.
    return String(record)
  }
}

function errorText(error: unknown): string {
  if (typeof error !== 'object' || error === null) return String(error)
  const failure = error as Failure
  if (failure.message) return String(failure.message)
  return 'data' in failure || 'Msg' in failure ? answerText(failure) : recordText(error)
}

function write(error: unknown, { trigger, line, column }: ErrorPlace, details: unknown) {
  const row = {
    errmsg: withoutSecrets(errorText(error)),
    trigger: withoutSecrets(trigger),
    errline: line,
    errcolumn: column,
    error: details,
    bugtime: formatDate(new Date(), 'yyyy-MM-dd hh:mm:ss.ms'),
  }
  // A log that can't be written must not become the next error.
  DBUtils.sql.create('t_debug_log', COLUMNS, row).catch(() => undefined)
}

const places = new WeakMap<object, string>()

/** For long work: `read().catch(failedAt('141'))` tells the log which part of it has failed. The innermost counts. */
export const failedAt =
  (line: string) =>
  (error: unknown): never => {
    if (Object(error) === error && !places.has(error as object)) places.set(error as object, line)
    throw error
  }

/** Notes an error that a page has dealt with; shows nothing. */
export function showErrorTips(error: unknown, trigger = 'not find', line: string | number = '0') {
  if (!error || !['object', 'string'].includes(typeof error)) return
  // A page may read a table before the first synchronisation has made it.
  if (errorText(error).includes('no such table')) return
  write(error, { trigger, line: places.get(Object(error) as object) ?? line, column: 1 }, (error as Failure).code ?? '')
}

/** The same in the place of an answer: `read().catch(logged('drafts', []))`. */
export const logged =
  <Answer = void>(trigger: string, instead?: Answer) =>
  (error: unknown): Answer => {
    showErrorTips(error, trigger)
    return instead as Answer
  }

/** Notes an error that nobody has dealt with. */
export function logUncaughtError(error: unknown, place: ErrorPlace) {
  const { name, stack } = Object(error) as Partial<Error>
  write(error, place, { name, stack: stack && withoutSecrets(stack) })
}
