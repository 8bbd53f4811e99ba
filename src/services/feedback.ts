import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { action } from '@/app/request/actions'
import { DBUtils } from '@/db'
import { isNeverStored } from '@/db/neverStored'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { uploadAddress } from '@/native/transfers'
import { formatDate } from '@/utils'
import { UserError } from '@/utils/userError'
import { loadAreas, type WorkTable } from './areas'

export const FEEDBACK_TYPE = { BUG: 1, PRODUCT: 2 } as const
export type FeedbackType = (typeof FEEDBACK_TYPE)[keyof typeof FEEDBACK_TYPE]

export interface Feedback {
  FeedbackModel: { Content: string; FeedbackType: FeedbackType; FeedbackJson: string; PlatformType: string }
  FeedbackImgList: { FileUrl: string; BusinessFileName: string; FileType: string }[]
}

/** What the user enters. */
export interface FeedbackEntry {
  /** Identifies it through every attempt to send it. */
  saveLocalTime: string
  type: FeedbackType
  content: string
  photos: PhotoRecord[]
  /** Unsent work goes with a bug report. */
  withWork: boolean
}

const PLATFORM = '工程管理平台'
const LOG_TABLE = 't_debug_log'
const LOG_FILE = '_doc/debug.log'
const WORK_FILE = '_doc/offLine.log'
/** A log of so many errors goes whole, and stays. */
const LOG_ROWS = 500
/** Of a longer one so many go, and it begins anew. */
const NEWEST_ROWS = 499
const SECURE_LEVEL = 2

/** Those that go with a report, in their order. */
async function reportedTables(): Promise<string[]> {
  const tables = (await loadAreas()).flatMap(({ work = {} }) => Object.entries<WorkTable<never>>(work))
  return tables
    .filter(([, { reported }]) => reported)
    .sort(([, one], [, other]) => one.reported! - other.reported!)
    .map(([table]) => table)
}

const writeJson = (path: string, content: unknown) =>
  shell.files.write(path, new Blob([JSON.stringify(content)], { type: 'application/json' }))

/** The newest errors, the oldest of them first; each with its place in the log. */
async function readLog(): Promise<Record<string, unknown>[]> {
  const { rows } = await DBUtils.sql
    .execute(`SELECT rowid AS place, * FROM ${LOG_TABLE} ORDER BY rowid DESC LIMIT ${LOG_ROWS + 1}`)
    .catch((error: unknown) => {
      if (isNeverStored(error)) return { rows: [] }
      throw error
    })
  return DBUtils.DBRowsToArray(rows).reverse()
}

export interface PackageOutcome {
  status: 200 | 500
  /** The file's path or address, or why there is none. */
  response?: string | null
}
type Callback = (outcome: PackageOutcome) => void

/** The last error that went into a package and may go, once the report has arrived. */
let packedUpTo: number | null = null

/** Puts the phone's errors into a file. */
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

/** Errors that came since then were not sent. */
async function forgetPackedErrors() {
  if (packedUpTo !== null) await DBUtils.sql.execute(`DELETE FROM ${LOG_TABLE} WHERE rowid <= ?`, [packedUpTo])
}

/** Sends one of the files; without a path there is nothing to do. */
export async function uploadAppDebugPackage(path: string | null | undefined, callback: Callback): Promise<void> {
  if (!path) return callback({ status: 200, response: null })
  const files = await NativeUtil.upload(uploadAddress('FileUpload', SECURE_LEVEL), path).then(
    ({ PostContent }) => PostContent,
    logFailure,
  )
  const address = files?.[0]?.Address
  callback(address ? { status: 200, response: address } : { status: 500, response: 'append file failure.' })
}

/** Puts the unsent work into a file, and answers its path; nothing when no table could be read. */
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

/** What an operation calls back; its failure ends the submission with this text. */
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

export const CreateFeedback = action<Feedback>('CreateFeedback')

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
  // The report has arrived; a log that stays is only sent again.
  if (isBug) await forgetPackedErrors().catch(logFailure)
}
