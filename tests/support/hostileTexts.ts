/** Runs its script on any page that inserts it as markup. */
export const HOSTILE_MARKUP = '<img src="/none" onerror="top.ranHere = true">'

/** Attacks that a user could type into a record: through markup, attributes, templates or formulas. */
export const HOSTILE_TEXTS = [
  HOSTILE_MARKUP,
  '</script><script>top.ranHere = true</script>',
  '"><svg onload="top.ranHere = true">',
  '&lt;b&gt;&#39;',
  '{{ constructor.constructor("top.ranHere = true")() }}',
  '=HYPERLINK("javascript:top.ranHere = true")',
  '${top.ranHere = true}',
] as const

/** Whether the element shows all hostile texts as they were typed, and none has become an element or attribute. */
export function showsHostileTextsAsText(element: Element): boolean {
  const isMade = element.querySelector(
    'script, [onerror], [onload], [src="/none"], [href^="javascript:"], [style*="top.ranHere"]',
  )
  return !isMade && HOSTILE_TEXTS.every((text) => element.textContent.includes(text))
}

const isForPeople = /[\u4e00-\u9fff]/

/**
 * Appends hostile markup to each Chinese text within the value. Texts that hold JSON stay unchanged, and so readable.
 */
function madeHostile(value: unknown): unknown {
  if (typeof value === 'string')
    return isForPeople.test(value) && !/^\s*[[{]/.test(value) ? value + HOSTILE_MARKUP : value
  if (Array.isArray(value)) return value.map(madeHostile)
  if (!value || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, madeHostile(field)]))
}

/** Adds hostile markup to the texts of a response. */
export function addHostileTexts(answer: object): object {
  const { PostContent, Callback } = answer as { PostContent?: unknown; Callback?: unknown }
  return { ...answer, PostContent: madeHostile(PostContent), Callback: madeHostile(Callback) }
}
