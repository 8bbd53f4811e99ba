/** One id, or several joined by commas. */
const IDS = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12},?)+$/
const NO_TIME = '0001/01/01 00:00:00'

function rewrittenText(text: string): string {
  if (IDS.test(text)) return text.toUpperCase()
  if (text.startsWith('UploadFiles/')) return `/${text}`
  return text === NO_TIME ? '0001-01-01T00:00:00' : text
}

function rewritten(value: unknown): unknown {
  if (typeof value === 'string') return rewrittenText(value)
  if (value === true) return 1
  if (typeof value !== 'object' || !value) return value
  if (Array.isArray(value)) return value.map(rewritten)
  const members = Object.entries(value).map(([name, member]) => [
    name,
    name === 'Status' && typeof member === 'number' ? String(member) : rewritten(member),
  ])
  return { $id: '1', ...Object.fromEntries(members) }
}

const isEmpty = (content: unknown) =>
  (Array.isArray(content) ? content : (content as { Items?: unknown[] } | null)?.Items)?.length === 0

/**
 * Rewrites a response as other servers may write it: ids in capitals, 1 for true, states as texts, addresses with a
 * slash in front, null in place of an empty list, and an additional field `$id` in each record.
 */
export function rewriteAsOtherServer(answer: object): object {
  const { PostContent, Callback } = answer as { PostContent?: unknown; Callback?: unknown }
  return {
    ...answer,
    PostContent: isEmpty(PostContent) ? null : rewritten(PostContent),
    // A text here is the credential of a login, which must not change.
    Callback: typeof Callback === 'string' ? Callback : rewritten(Callback),
  }
}
