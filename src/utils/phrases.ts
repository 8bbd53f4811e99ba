const BREAK = '\u200b'

/** A long name where CSS keeps words whole (`word-break: keep-all`): it breaks behind a conjunction and before a bracket. */
export const brokenBySense = (name: string) => name.replace(/[及与和](?=.{3})/g, `$&${BREAK}`).replace(/(?!^)[（(]/g, `${BREAK}$&`)
