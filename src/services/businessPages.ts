import { shell } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { encodeURLParam, type QueryValue } from '@/utils/addresses'
import { AccountCheckLogin, InfoGetFillVerificationFill, type Message } from './workbench'

/** What is known of a business record where something leads to it. */
export type RecordFacts =
  Pick<Message, 'ID'> & Partial<Pick<Message, 'ProjectID' | 'MsgContent' | 'FillEimension' | 'InfoGetTemplateID'>>

interface PageRow {
  route: string
  /** The query value that carries the record's key. */
  key?: string
  /** Further query values, by the fact that they carry. */
  facts?: Record<string, keyof RecordFacts>
  fixed?: Record<string, QueryValue>
  /** A page of the web site; the others belong to the application. */
  onSite?: boolean
  /** Shows the record to a user who has done his part. */
  doneRoute?: string
  /** Where the phone keeps what a user has begun of such a record. */
  draftTable?: string

  /** The codes of the messages about such records. */
  messages?: number[]
  /** Codes that lead here from the list of messages, but not from a push. */
  listMessages?: number[]
  /** The modules of the user tasks about such records. */
  modules?: number[]
  /** The type of the document, for the messages that tell it. */
  document?: number
  /** The types of QR codes. */
  scans?: string[]
}

/** Messages about documents in approval: their `Type` decides. */
const DOCUMENT_MESSAGES = [12, 13, 14, 17, 29, 30, 31]

/** ms in which an answer needs no sign that something happens. */
const PATIENCE = 400

/** Which page shows which records: a new business area adds its lines here. */
const pages: PageRow[] = [
  { route: 'checkProblemDetail', key: 'id', messages: [1, 2, 3, 4, 22, 52], modules: [1, 14, 22] },
  { route: 'fieldInspection', messages: [999] },
  { route: 'fieldInspection', fixed: { IsOutDate: true }, messages: [998] },
  { route: 'projectProblemsDetail', key: 'CheckProblemID', scans: ['issue'] },
  {
    route: 'acceptance', key: 'ID', draftTable: 't_local_acceptance', messages: [5, 6, 23, 56, 997], modules: [2],
  },
  { route: 'imageProgress', messages: [7] },
  { route: 'inspectionProblemList', key: 'ID', messages: [8] },
  { route: 'progressManagement', facts: { ProjectID: 'ProjectID' }, messages: [9] },
  { route: 'progressDetail', key: 'id', messages: [53, 54, 59], modules: [21] },
  { route: 'materialAcceptanceDetail', key: 'id', messages: [10, 11, 36, 55], modules: [3] },
  { route: 'businessApproval', messages: [15, 18] },
  {
    route: 'customerProblemsDetail', key: 'HomeCheckProblemID', fixed: { onLine: true }, messages: [16], modules: [15],
  },
  { route: 'dsProblemDetail', key: 'ID', messages: [19, 20, 21], listMessages: [32], modules: [18] },
  { route: 'invoiceRegisterAdd', messages: [24, 25] },
  { route: 'foundationDitchMonitorDetail', key: 'id', messages: [26], modules: [20] },
  {
    route: 'IcOnlineFill', doneRoute: 'InfoGetTaskDetail', key: 'InfoGetTaskID',
    facts: { FillEimension: 'FillEimension', InfoGetTemplateID: 'InfoGetTemplateID' }, messages: [51], modules: [19],
  },
  { route: 'CEIReportByDeviceInfo', key: 'meid', facts: { title: 'MsgContent' }, messages: [58] },
  {
    route: 'communicate/fileApproval', key: 'id', onSite: true, messages: [38, 42, 43, 44, 57], modules: [4, 13],
    document: 9,
  },
  { route: 'projectContactDetail', key: 'ID', modules: [5], document: 1, scans: ['projectContactDetail'] },
  { route: 'projectCompleteDetail', key: 'ID', modules: [6], document: 2, scans: ['projectCompleteDetail'] },
  { route: 'outputValuePaymentDetail', key: 'OutputPaymentID', modules: [7], document: 3 },
  { route: 'pilingApplyDetail', key: 'ID', modules: [8], document: 4 },
  { route: 'contractSettlementDetail', key: 'ID', modules: [9], document: 5 },
  { route: 'designChangesContactDetail', key: 'ID', modules: [10], document: 6, scans: ['designChangesContactDetail'] },
  {
    route: 'designChangesCompleteDetail', key: 'ID', modules: [11], document: 7, scans: ['designChangesCompleteDetail'],
  },
  { route: 'pdfVIew', key: 'url', scans: ['pdf'] },
  { route: 'pictureView', fixed: { session: 'ImgList' }, scans: ['jpg', 'png'] },
  { route: 'photos', key: 'id', fixed: { onlySelect: true }, scans: ['newPhotoTransmissionTask'] },
]

/** A page, ready to be opened. */
export interface BusinessPage {
  route: string
  query: Record<string, QueryValue>
  onSite: boolean
}

function pageFor(row: PageRow, record: RecordFacts, route = row.route): BusinessPage {
  const facts = Object.entries(row.facts ?? {}).map(([name, fact]) => [name, record[fact]] as const)
  const query = { ...(row.key && { [row.key]: record.ID }), ...Object.fromEntries(facts), ...row.fixed }
  return { route, query, onSite: row.onSite ?? false }
}

/** Where the message was opened. */
export type MessageSource = 'push' | 'list'

function rowOfMessage({ Code, Type }: Pick<Message, 'Code' | 'Type'>, source: MessageSource): PageRow | undefined {
  const code = Number(Code)
  if (DOCUMENT_MESSAGES.includes(code)) return pages.find(({ document }) => document === Number(Type))
  return pages.find(({ messages, listMessages }) =>
    messages?.includes(code) || (source === 'list' && listMessages?.includes(code)))
}

/** A page whose server is slow to answer is awaited in sight, and doesn't come up over what the user does next. */
async function awaited<T>(answer: Promise<T>): Promise<T> {
  let waiting: ReturnType<typeof NativeUI.showWaiting> | undefined
  const timer = setTimeout(() => { waiting = NativeUI.showWaiting() }, PATIENCE)
  try {
    return await answer
  } finally {
    clearTimeout(timer)
    await waiting?.close()
  }
}

/**
 * The page of a message: "unknownDocument" for a type of document that nobody knows, null for a code without a page.
 * The record's state may decide, which can fail without a network. The list leads on to what the user has begun here.
 */
export async function pageOfMessage(
  message: Omit<Message, 'ISRead'>, source: MessageSource,
): Promise<BusinessPage | 'unknownDocument' | null> {
  const row = rowOfMessage(message, source)
  if (!row) return DOCUMENT_MESSAGES.includes(Number(message.Code)) ? 'unknownDocument' : null
  if (row.doneRoute && await awaited(InfoGetFillVerificationFill({ PostContent: message.ID }))) {
    return pageFor(row, message, row.doneRoute)
  }
  const draft = source === 'list' && row.draftTable ? await findDraft(row.draftTable, message.ID) : undefined
  return draft ? { ...pageFor(row, message), query: { saveLocalTime: draft.saveLocalTime } } : pageFor(row, message)
}

async function findDraft(table: string, ID: string) {
  const drafts = await DBUtils.sql.select<{ saveLocalTime: number }>(table, { ID }).catch(() => [])
  return drafts[0]
}

/** The page of a user task, by its module; null where none shows such records. */
export function pageOfTask(module: number, record: RecordFacts, done: boolean): BusinessPage | null {
  const row = pages.find(({ modules }) => modules?.includes(module))
  return row ? pageFor(row, record, done ? row.doneRoute : undefined) : null
}

/** The page of a QR code, by its type; null where the type is unknown. */
export function pageOfScan(type: string, ID: string): BusinessPage | null {
  const row = pages.find(({ scans }) => scans?.includes(type))
  return row ? pageFor(row, { ID }) : null
}

/** Opens the page in a web view of its own. One of the web site opens only with a login that holds. */
export async function openBusinessPage({ route, query, onSite }: BusinessPage): Promise<void> {
  if (!onSite) return void NativeUtil.openPage(route, query)
  await awaited(AccountCheckLogin())
  openWebPage(REQUEST_URL.hosts.host2 + route + encodeURLParam(query, true))
}

/** Shows an address from outside the application. It can't close itself, and not every phone has a back key. */
export function openWebPage(address: string) {
  shell.views.find('webView')?.close('none')
  const page = shell.views.create({ id: 'webView', address, style: { background: '#FFF' } })
  page.addNativeView({
    id: 'nview_webback', box: { left: 0, top: 0, width: 48, height: 50 }, background: '#FFFFFF', label: '返回',
    closes: true,
    drawings: [{ kind: 'text', text: '\uE60F', color: '#333', family: 'iconfont' }],
  })
  page.show('pop-in')
}
