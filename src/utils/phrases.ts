const BREAK = '\u200b'

/**
 * Adds invisible break points to a long name, so that its lines break between words. For elements with `word-break:
 * keep-all`.
 */
export const withBreakPoints = (name: string) =>
  name
    .replace(/(?!^)[及与和](?=.{3})/g, `$&${BREAK}`)
    .replace(/(?!^)[（(]/g, `${BREAK}$&`)
    .replace(/(.{4})([^（()）]{4}：)$/, `$1${BREAK}$2`)
    .replace(/^[^\u200b]{4,}(?=\p{Script=Han}{2}$)/u, `$&${BREAK}`)

/**
 * The text for an empty list. The phone can't tell whether the company has no data or the phone hasn't fetched them.
 */
export const missingDataText = (what: string) => `手机上还没有${what}，请先同步数据；同步后仍没有，请联系管理员`

/** The text for an empty list of to-dos that the phone has stored: new ones only come with a synchronisation. */
export const noStoredTodosText = (what: string) => `手机上没有${what}，同步后才会出现新的`

/** Shown above a stored record when the server couldn't be reached. */
export const STORED_COPY_TEXT = '没有连上服务器，这是上次同步的内容'

/** Shown instead of rows when a search finds nothing. */
export const NOTHING_FOUND_TEXT = '没有找到，换个词试试'
