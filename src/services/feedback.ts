import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { serverAction } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isMissingTableOrColumn } from '@/db/neverStored'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { uploadAddress } from '@/native/transfers'
import { formatDate } from '@/utils'
import { UserError } from '@/utils/userError'
import { loadApplicationAreas, type UnsentWorkTable } from './areas'

export const FEEDBACK_TYPE = { BUG: 1, PRODUCT: 2 } as const
export type FeedbackType = (typeof FEEDBACK_TYPE)[keyof typeof FEEDBACK_TYPE]

export interface Feedback {
  FeedbackModel: { Content: string; FeedbackType: FeedbackType; FeedbackJson: string; PlatformType: string }
  FeedbackImgList: { FileUrl: string; BusinessFileName: string; FileType: string }[]
}

/** What the user has entered in the feedback form. */
export interface FeedbackEntry {
  /** Stays the same when the feedback is sent again, so that the server stores it only once. */
  saveLocalTime: string
  type: FeedbackType
  content: string
  photos: PhotoRecord[]
  /** Adds the unsent work to a bug report. */
  withWork: boolean
}

const PLATFORM = '工程管理平台'
const LOG_TABLE = 't_debug_log'
const LOG_FILE = '_doc/debug.log'
const WORK_FILE = '_doc/offLine.log'
/** A log with up to this many errors is sent whole, and kept. */
const LOG_ROWS = 500
/** If the log has more than `LOG_ROWS` errors, this many of the newest are sent. Then the log is emptied. */
const NEWEST_ROWS = 499
const SECURE_LEVEL = 2

/** Returns the tables of unsent work that are added to a bug report, in their order there. */
async function reportedTables(): Promise<string[]> {
  const tables = (await loadApplicationAreas()).flatMap(({ unsentTables = {} }) =>
    Object.entries<UnsentWorkTable<never>>(unsentTables),
  )
  return tables
    .filter(([, { bugReportOrder }]) => bugReportOrder)
    .sort(([, one], [, other]) => one.bugReportOrder! - other.bugReportOrder!)
    .map(([table]) => table)
}

const writeJson = (path: string, content: unknown) =>
  shell.files.write(path, new Blob([JSON.stringify(content)], { type: 'application/json' }))

/** Reads the newest errors from the log, oldest first. `place` is the `rowid` of an error. */
async function readLog(): Promise<Record<string, unknown>[]> {
  const { rows } = await DBUtils.sql
    .execute(`SELECT rowid AS place, * FROM ${LOG_TABLE} ORDER BY rowid DESC LIMIT ${LOG_ROWS + 1}`)
    .catch((error: unknown) => {
      if (isMissingTableOrColumn(error)) return { rows: [] }
      throw error
    })
  return DBUtils.DBRowsToArray(rows).reverse()
}

export interface PackageOutcome {
  status: 200 | 500
  /** Path or address of the file; after a failure an error message or nothing. */
  response?: string | null
}
type Callback = (outcome: PackageOutcome) => void

/** `rowid` of the newest error in the report's file. Null if the log needn't be emptied after sending. */
let packedUpTo: number | null = null

/** Writes the phone's error log to a file, and passes its path to `callback`. */
export async function createAppDebugPackage(callback: Callback): Promise<void> {
  try {
    const rows = await readLog()
    const isFull = rows.length > LOG_ROWS
    const log = rows
      .slice(isFull ? -NEWEST_ROWS : 0)
      .map(({ errmsg, trigger, errline, errcolumn, error, bugtime }) => ({
        errmsg,
        trigger,
        errline,
        errcolumn,
        error,
        bugtime,
      }))
    const createTime = formatDate(new Date(), 'yyyy-MM-dd hh:mm:ss.ms')
    await writeJson(LOG_FILE, { uploadBy: signedInUser()?.UserName, createTime, log })
    packedUpTo = isFull ? Number(rows.at(-1)!.place) : null
  } catch (error) {
    logFailure(error)
    return callback({ status: 500 })
  }
  callback({ status: 200, response: LOG_FILE })
}

/** Deletes the errors that were sent, and all older ones. Keeps errors logged since then. */
async function forgetPackedErrors() {
  if (packedUpTo !== null) await DBUtils.sql.execute(`DELETE FROM ${LOG_TABLE} WHERE rowid <= ?`, [packedUpTo])
}

/** Uploads a file, and passes its address to `callback`. Without a path, reports success without an address. */
export async function uploadAppDebugPackage(path: string | null | undefined, callback: Callback): Promise<void> {
  if (!path) return callback({ status: 200, response: null })
  const files = await NativeUtil.upload(uploadAddress('FileUpload', SECURE_LEVEL), path).then(
    ({ PostContent }) => PostContent,
    logFailure,
  )
  const address = files?.[0]?.Address
  callback(address ? { status: 200, response: address } : { status: 500, response: 'append file failure.' })
}

/** Writes the unsent work to a file, and returns its path; undefined if no table could be read. */
export async function createAppOffLineFile(): Promise<string | undefined> {
  const contents = await Promise.all(
    (await reportedTables()).map(async (table) => {
      const data = await DBUtils.sql.select(table).catch(() => null)
      return data ? [{ table, data }] : []
    }),
  )
  const readable = contents.flat()
  if (!readable.length) return undefined
  await writeJson(WORK_FILE, readable).catch((cause: unknown) => {
    throw new Error('create offLine fail', { cause })
  })
  return WORK_FILE
}

/** Returns what an operation passes to its callback. If the operation fails, throws `failure`, which the user reads. */
async function resultOf(operate: (callback: Callback) => unknown, failure: string) {
  const { status, response } = await new Promise<PackageOutcome>((resolve) => void operate(resolve))
  if (status !== 200) throw new UserError(failure)
  return response
}

async function sendDebugPackage(withWork: boolean): Promise<string> {
  const log = await resultOf(createAppDebugPackage, '无法生成调试日志，请重启APP尝试')
  const logAddress = await resultOf((callback) => uploadAppDebugPackage(log, callback), '上传日志文件失败')
  const work = withWork ? await createAppOffLineFile() : undefined
  if (!work) return JSON.stringify({ logAddress })
  const attachmentsAddress = await resultOf((callback) => uploadAppDebugPackage(work, callback), '上传附件失败')
  return JSON.stringify({ logAddress, attachmentsAddress })
}

export const CreateFeedback = serverAction<Feedback>('CreateFeedback')

export async function sendFeedback({ saveLocalTime, type, content, photos, withWork }: FeedbackEntry): Promise<void> {
  const isBug = type === FEEDBACK_TYPE.BUG
  const FeedbackJson = isBug ? await sendDebugPackage(withWork) : ''
  const pictures = await NativeUtil.uploadImgs(photos)
  await CreateFeedback(
    {
      FeedbackModel: { Content: content, FeedbackType: type, FeedbackJson, PlatformType: PLATFORM },
      FeedbackImgList: pictures.map(({ Address, FileName, FileType }) => ({
        FileUrl: Address,
        BusinessFileName: FileName,
        FileType,
      })),
    },
    { saveLocalTime },
  )
  // Only logs a failure: the report has arrived, and the next one would just send these errors again.
  if (isBug) await forgetPackedErrors().catch(logFailure)
}
