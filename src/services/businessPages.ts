import { shell, type WebView } from '@shell'
import { REQUEST_URL } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { createOutsidePageBar } from '@/native/ui/outsideStrip'
import { runUntilDismissed } from '@/native/waiting'
import { TITLE_COLOR, WHITE } from '@/style/colors'
import { encodeURLParam } from '@/utils/addresses'
import { isTrueFlag } from '@/utils/flags'
import { loadApplicationAreas, type PageTarget, type RecordLinkFields, type RecordPage } from './areas'
import { AccountCheckLogin, InfoGetFillVerificationFill, type Message } from './workbench'

/** Codes of messages about documents under approval. Their page depends on the `Type` of the message. */
const DOCUMENT_MESSAGES = [12, 13, 14, 17, 29, 30, 31]

const BACK_BUTTON_WIDTH = 48

const findPage = async (shows: (page: RecordPage) => boolean | undefined): Promise<RecordPage | undefined> =>
  (await loadApplicationAreas()).flatMap(({ pages = [] }) => pages).find(shows)

/** A page with its query. `onSite`: the page belongs to the server's web site, not to the application. */
export interface BusinessPage extends PageTarget {
  onSite: boolean
}

function pageFor(row: RecordPage, record: RecordLinkFields, route = row.route): BusinessPage {
  const facts = Object.entries(row.queryFields ?? {}).map(([name, fact]) => [name, record[fact]] as const)
  const query = { ...(row.key && { [row.key]: record.ID }), ...Object.fromEntries(facts), ...row.fixedQuery }
  return { route, query, onSite: row.onSite ?? false }
}

/** Where the user has opened a message: in a notification or in the list of messages. */
export type MessageSource = 'push' | 'list'

function rowOfMessage({ Code, Type }: Pick<Message, 'Code' | 'Type'>, source: MessageSource) {
  const code = Number(Code)
  if (DOCUMENT_MESSAGES.includes(code)) return findPage(({ document }) => document === Number(Type))
  return findPage(
    ({ messages, listMessages }) => messages?.includes(code) || (source === 'list' && listMessages?.includes(code)),
  )
}

/**
 * Finds the page for a message. Returns null if its code has no page, "unknownDocument" for an unknown type of
 * document, and "unwanted" if the user stops waiting for the server. Throws if the page depends on the server and there
 * is no network. In the list, a message opens the user's draft of the record, if there is one.
 */
export async function findPageOfMessage(
  message: Omit<Message, 'ISRead'>,
  source: MessageSource,
): Promise<BusinessPage | 'unknownDocument' | 'unwanted' | null> {
  const row = await rowOfMessage(message, source)
  if (!row) return DOCUMENT_MESSAGES.includes(Number(message.Code)) ? 'unknownDocument' : null
  if (row.doneRoute) {
    const isDone = await runUntilDismissed(async () =>
      isTrueFlag(await InfoGetFillVerificationFill({ PostContent: message.ID })),
    )
    if (isDone === null) return 'unwanted'
    if (isDone) return pageFor({ route: row.doneRoute, key: row.key }, message)
  }
  const draft = source === 'list' && row.draftTable ? await findDraft(row.draftTable, message.ID) : undefined
  return draft ? { ...pageFor(row, message), query: { saveLocalTime: draft.saveLocalTime } } : pageFor(row, message)
}

async function findDraft(table: string, ID: string) {
  const drafts = await DBUtils.sql.select<{ saveLocalTime: number }>(table, { ID }).catch(() => [])
  return drafts[0]
}

/** Finds the page for a user task by its module; null if the module has none. `done`: the user has done his part. */
export async function findPageOfUserTask(
  module: number,
  record: RecordLinkFields,
  done: boolean,
): Promise<BusinessPage | null> {
  const row = await findPage(({ modules }) => modules?.includes(module))
  return row ? pageFor(row, record, done ? row.doneRoute : undefined) : null
}

/** Finds the page for a QR code by its type; null if the type is unknown. */
export async function findPageOfQrCode(type: string, ID: string): Promise<BusinessPage | null> {
  const row = await findPage(({ scans }) => scans?.includes(type))
  return row ? pageFor(row, { ID }) : null
}

/**
 * Opens the page in a new web view, and returns the view. A page of the web site needs a valid login: checks it first,
 * and returns null if the user stops waiting.
 */
export async function openBusinessPage({ route, query, onSite }: BusinessPage): Promise<WebView | null> {
  if (!onSite) return NativeUtil.openPage(route, query)
  if (!(await runUntilDismissed(AccountCheckLogin))) return null
  return openWebPage(REQUEST_URL.hosts.host2 + route + encodeURLParam(query, true))
}

/**
 * Whether an address belongs to the server's own web site. Rejects escaped slashes: a server may decode them late, and
 * show an uploaded file from a folder beside the site.
 */
function isSitePage({ href, pathname }: URL): boolean {
  const site = new URL('../', new URL(REQUEST_URL.hosts.host2, location.href))
  return href.startsWith(site.href) && !/%(2f|5c)/i.test(pathname)
}

/**
 * Shows an address outside the application in a web view. Adds a back button, since such a page can't close itself and
 * not every phone has a back key.
 */
export function openWebPage(address: string): WebView {
  shell.views.find('webView')?.close('none')
  const page = shell.views.create({ id: 'webView', address, style: { background: WHITE } })
  const url = new URL(address, location.href)
  page.addNativeView(createOutsidePageBar(BACK_BUTTON_WIDTH, isSitePage(url) ? undefined : url.host))
  page.addNativeView({
    id: 'nview_webback',
    box: { left: 0, top: 0, width: BACK_BUTTON_WIDTH, height: 50 },
    background: WHITE,
    label: '返回',
    closesWebView: true,
    drawings: [{ kind: 'text', text: '\uE60F', color: TITLE_COLOR, family: 'iconfont' }],
  })
  page.show('pop-in')
  return page
}
