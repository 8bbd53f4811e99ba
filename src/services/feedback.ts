import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { post } from '@/app/request'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { uploadAddress } from '@/native/transfers'
import { formatDate, Utils } from '@/utils'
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
/** Errors that a report holds at most. */
const LOG_ROWS = 500
const SECURE_LEVEL = 2

/** Those that go with a report, in their order. */
async function reportedTables(): Promise<string[]> {
  const tables = (await loadAreas()).flatMap(({ work = {} }) => Object.entries<WorkTable<never>>(work))
  return tables.filter(([, { reported }]) => reported)
    .sort(([, one], [, other]) => one.reported! - other.reported!).map(([table]) => table)
}

const writeJson = (path: string, content: unknown) =>
  shell.files.write(path, new Blob([JSON.stringify(content)], { type: 'application/json' }))

/** The newest errors, the oldest of them first; each with its place in the log. */
async function readLog(): Promise<Record<string, unknown>[]> {
  const { rows } = await DBUtils.sql
    .execute(`SELECT rowid AS place, * FROM ${LOG_TABLE} ORDER BY rowid DESC LIMIT ${LOG_ROWS + 1}`)
    .catch((error: Error) => {
      if (error.message.includes('no such table')) return { rows: [] }
      throw error
    })
  return DBUtils.DBRowsToArray(rows).reverse()
}

/** Answers what to do with the log once the report has arrived. */
async function createDebugPackage(): Promise<() => Promise<unknown>> {
  const rows = await readLog()
  const log = rows.slice(-LOG_ROWS).map(({ errmsg, trigger, errline, errcolumn, error, bugtime }) =>
    ({ errmsg, trigger, errline, errcolumn, error, bugtime }))
  const createTime = formatDate(new Date(), 'yyyy-MM-dd hh:mm:ss.ms')
  await writeJson(LOG_FILE, { uploadBy: signedInUser()?.UserName, createTime, log })
  // Errors that came since then were not sent.
  return async () => rows.length > LOG_ROWS
    && DBUtils.sql.execute(`DELETE FROM ${LOG_TABLE} WHERE rowid <= ?`, [Number(rows.at(-1)!.place)])
}

/** False when no table could be read. */
async function createWorkFile(): Promise<boolean> {
  const contents = await Promise.all((await reportedTables()).map(async (table) => {
    const data = await DBUtils.sql.select(table).catch(() => null)
    return data ? [{ table, data }] : []
  }))
  const readable = contents.flat()
  if (readable.length) await writeJson(WORK_FILE, readable)
  return readable.length > 0
}

/** A step whose failure has words of its own. */
const orTell = <T>(step: Promise<T>, text: string): Promise<T> => step.catch((error: Error) => {
  Utils.showErrorTips(error, 'feedback')
  throw new UserError(text)
})

async function uploadPackage(path: string): Promise<string> {
  const { PostContent: [file] } = await NativeUtil.upload(uploadAddress('FileUpload', SECURE_LEVEL), path)
  if (!file) throw new Error('append file failure.')
  return file.Address
}

async function sendDebugPackage(withWork: boolean) {
  const forgetLog = await orTell(createDebugPackage(), '无法生成调试日志，请重启APP尝试')
  const logAddress = await orTell(uploadPackage(LOG_FILE), '上传日志文件失败')
  const hasWork = withWork && await orTell(createWorkFile(), '无法生成附加数据，请清理手机空间后重试')
  const attachmentsAddress = hasWork ? await orTell(uploadPackage(WORK_FILE), '上传附件失败') : undefined
  return { FeedbackJson: JSON.stringify({ logAddress, attachmentsAddress }), forgetLog }
}

const CreateFeedback = (PostContent: Feedback) => post('CreateFeedback', { PostContent })

export async function sendFeedback({ type, content, photos, withWork }: FeedbackEntry): Promise<void> {
  const debugging = type === FEEDBACK_TYPE.BUG ? await sendDebugPackage(withWork) : null
  const pictures = await NativeUtil.uploadImgs(photos)
  await CreateFeedback({
    FeedbackModel: {
      Content: content, FeedbackType: type, FeedbackJson: debugging?.FeedbackJson ?? '', PlatformType: PLATFORM,
    },
    FeedbackImgList: pictures.map(({ Address, FileName, FileType }) =>
      ({ FileUrl: Address, BusinessFileName: FileName, FileType })),
  })
  // The report has arrived; a log that stays is only sent again.
  await debugging?.forgetLog().catch(() => undefined)
}
