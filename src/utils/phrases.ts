const BREAK = '\u200b'

/**
 * A long name where CSS keeps words whole (`word-break: keep-all`): it breaks behind a conjunction and before a bracket,
 * and otherwise before its last word, so that no single character or colon stands alone.
 */
export const brokenBySense = (name: string) =>
  name
    .replace(/(?!^)[及与和](?=.{3})/g, `$&${BREAK}`)
    .replace(/(?!^)[（(]/g, `${BREAK}$&`)
    .replace(/(.{4})([^（()）]{4}：)$/, `$1${BREAK}$2`)
    .replace(/^[^\u200b]{4,}(?=\p{Script=Han}{2}$)/u, `$&${BREAK}`)

/** Nobody can tell on the phone whether the company has none, or the phone hasn't fetched them. */
export const missingHere = (what: string) => `手机上还没有${what}，请先同步数据；同步后仍没有，请联系管理员`

/** Over a record for which the server was asked in vain. */
export const STORED_COPY = '没有连上服务器，这是上次同步的内容'

/** In place of rows, for whoever searches. */
export const NOTHING_FOUND = '没有找到，换个词试试'
