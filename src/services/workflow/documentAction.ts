import { serverAction } from '@/app/request/actions'
import type { EndpointKey } from '@/config/requestUrl'
import { NO_ID } from '@/utils/noId'

/** The fields in which documents hold the ids of their contract and of its firm. */
const CONTRACT_FIELDS: readonly string[] = ['IncContractID', 'PartyBID', 'PartyBOrgID']

/** Leaves out removed rows, however deep they are, and replaces `NO_ID` in `CONTRACT_FIELDS` by null. */
function tidyDocument<Part>(part: Part): Part {
  if (Array.isArray(part)) {
    const rows = part as ({ IsDeleted?: unknown } | null)[]
    return rows.filter((row) => !row?.IsDeleted).map(tidyDocument) as Part
  }
  if (typeof part !== 'object' || !part) return part
  return Object.fromEntries(
    Object.entries(part).map(([name, value]) => [
      name,
      value === NO_ID && CONTRACT_FIELDS.includes(name) ? null : tidyDocument(value as unknown),
    ]),
  ) as Part
}

/**
 * Creates the function that requests an approval document, or a part of it. Some servers also return rows that were
 * removed, and `NO_ID` for a contract that isn't chosen yet: pages needn't know of either.
 */
export const documentAction =
  <Answer, Content = string>(key: EndpointKey) =>
  async (content: Content): Promise<Answer> =>
    tidyDocument(await serverAction<Content, Answer>(key)(content))
