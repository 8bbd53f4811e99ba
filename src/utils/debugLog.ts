import { DBUtils } from '@/db'
import { formatDate } from './dates'

const COLUMNS = ['errmsg', 'trigger', 'errline', 'errcolumn', 'error', 'bugtime']

/** Fields with secrets or entered data are left out of the log, which users send to support with their feedback. */
const PRIVATE_FIELD = /token|password|pwd|secret|signature|^((user)?ens|PostContent|Callback|config|request|headers)$/i
const PRIVATE_TEXT = /((?:token|password|pwd|secret|signature|\b(?:user)?ens)\w*["']?\s*[=:]\s*["']?)[^&\s"',}]+/gi

export interface ErrorPlace {
  trigger: string
  line: string | number
  column: number
}

/** Finds the first line of an error's stack that names a script, as Chrome or as Firefox and Safari write it. */
const FRAME = /^(?: +at (?:.*[ (])?|\S*@)(\w+:\/\/[^\s()]+?):(\d+):(\d+)\)?$/m

/** The script, line and column where an error arose; null if its stack names none. */
export function errorPlace(error: unknown): ErrorPlace | null {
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

/** The log text for a server's response. Leaves out the `Msg` of a successful response: it may be the login token. */
function answerText({ data, config, ...answer }: Failure): string {
  const { State, Msg } = { ...answer, ...data }
  return Msg && State !== 1 ? Msg : `State ${State} ${config?.url ?? ''}`.trim()
}

function recordText(record: object): string {
  try {
    return JSON.stringify(record, (field, value: unknown) => (PRIVATE_FIELD.test(field) ? undefined : value))
  } catch {
    // `JSON.stringify` fails for a record that contains itself.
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
  // Ignores a failure: as an uncaught error it would be logged, and fail again.
  DBUtils.sql.create('t_debug_log', COLUMNS, row).catch(() => undefined)
}

const places = new WeakMap<object, string>()

/**
 * For `.catch()`: notes the failed step for the log and throws the error again. The first noted step of an error
 * counts.
 */
export const createRethrowerWithLogLabel =
  (line: string) =>
  (error: unknown): never => {
    if (Object(error) === error && !places.has(error as object)) places.set(error as object, line)
    throw error
  }

/** Logs an error that the caller has handled. Shows nothing. */
export function logHandledError(error: unknown, trigger = 'not find', line: string | number = '0') {
  if (!error || !['object', 'string'].includes(typeof error)) return
  // Skips missing tables: a page may read a table before the first synchronisation has created it.
  if (errorText(error).includes('no such table')) return
  write(error, { trigger, line: places.get(Object(error) as object) ?? line, column: 1 }, (error as Failure).code ?? '')
}

/** For `.catch()`: logs the error and returns `instead`. */
export const logAndReturn =
  <Answer = void>(trigger: string, instead?: Answer) =>
  (error: unknown): Answer => {
    logHandledError(error, trigger)
    return instead as Answer
  }

/** Logs an error that no page has handled, with its stack. */
export function logUncaughtError(error: unknown, place: ErrorPlace) {
  const { name, stack } = Object(error) as Partial<Error>
  write(error, place, { name, stack: stack && withoutSecrets(stack) })
}
