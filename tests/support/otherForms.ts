/** One id, or several joined by commas. */
const IDS = /^([\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12},?)+$/
const TIME = /^(\d{4})[-/](\d\d)[-/](\d\d) (?=\d\d:\d\d:\d\d$)/

function rewrittenText(text: string): string {
  if (IDS.test(text)) return text.toUpperCase()
  return text.startsWith('UploadFiles/') ? `/${text}` : text.replace(TIME, '$1-$2-$3T')
}

function rewritten(value: unknown): unknown {
  if (typeof value === 'string') return rewrittenText(value)
  if (typeof value === 'boolean') return Number(value)
  if (typeof value === 'number') return String(value)
  if (typeof value !== 'object' || !value) return value
  if (Array.isArray(value)) return value.map(rewritten)
  return { $id: '1', ...Object.fromEntries(Object.entries(value).map(([name, member]) => [name, rewritten(member)])) }
}

function rewrittenContent(content: unknown): unknown {
  if (Array.isArray(content) && !content.length) return null
  const isEmptyPage = (content as { Items?: unknown[] } | null)?.Items?.length === 0
  return isEmptyPage ? { Items: null, TotalItems: '0' } : rewritten(content)
}

/**
 * Rewrites a response as other servers may write it: ids in capitals, 1 and 0 for flags, numbers as texts, times with a
 * "T", addresses with a slash in front, null in place of an empty list, and an additional field `$id` in each record.
 */
export function rewriteAsOtherServer(answer: object): object {
  const { PostContent, Callback } = answer as { PostContent?: unknown; Callback?: unknown }
  return {
    ...answer,
    PostContent: rewrittenContent(PostContent),
    // A text here is the credential of a login, which must not change.
    Callback: typeof Callback === 'string' ? Callback : rewritten(Callback),
  }
}
