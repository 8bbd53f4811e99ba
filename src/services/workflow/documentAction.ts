import { serverAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { NO_ID } from '@/utils/noId'

/** The fields in which documents hold the ids of their contract and of its firm. */
const CONTRACT_FIELDS: readonly string[] = ['IncContractID', 'PartyBID', 'PartyBOrgID']

/**
 * Leaves out removed rows, however deep they are, and replaces `NO_ID` in `CONTRACT_FIELDS` by null. Changes `part`
 * itself: copying thousands of piles would hold up the page.
 */
function tidyDocument<Part>(part: Part): Part {
  const fields = part as Record<string, unknown>
  for (const name in fields) {
    const value = fields[name]
    if (value === NO_ID && CONTRACT_FIELDS.includes(name)) fields[name] = null
    else if (Array.isArray(value))
      fields[name] = tidyDocument(value.filter((row: { IsDeleted?: unknown } | null) => !row?.IsDeleted))
    else if (typeof value === 'object') tidyDocument(value)
  }
  return part
}

/**
 * Creates the function that requests an approval document, or a part of it. The return value has no removed rows, and
 * null for a contract that isn't chosen yet, although some servers send such rows, and `NO_ID`.
 */
export function documentAction<Content, Answer>(key: EndpointKey) {
  const request = serverAction<Content, Answer>(key)
  return async (content: Content): Promise<Answer> => tidyDocument(await request(content))
}
